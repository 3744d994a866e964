import * as v from 'valibot';
import { asText } from '../../base/schemas';
import { ceviriGetir } from '../../languages';
import {
  type Fault,
  validate_cari_hesap_adresleri,
  validate_cari_hesaplar,
} from '../../templates/customers/rules';
import { showAlert } from '../../ui/dialogs';

const Card = v.object(
  v.entriesFromList(['cari_kodu', 'cari_adi', 'vergi_dairesi', 'vergi_numarasi', 'eposta'], asText),
);
const Address = v.object(v.entriesFromList(['adres', 'tel', 'fax', 'konumx', 'konumy'], asText));

/** A check of a record as scripts make it: members may be missing, and the user is told what is wrong. */
const check =
  <Record>(
    schema: v.GenericSchema<unknown, Record>,
    faultOf: (record: Record) => Fault | undefined,
  ) =>
  (record: unknown): boolean => {
    const fault = faultOf(v.parse(schema, record));
    if (fault) void showAlert(ceviriGetir(fault.text));
    return !fault;
  };

export const cardChecks = {
  validate_cari_hesaplar: check(Card, validate_cari_hesaplar),
  validate_cari_hesap_adresleri: check(Address, validate_cari_hesap_adresleri),
};
