import { DB_TABLES } from '../../../src/domain/enums';
import type { Row } from '../data/wholesaler';
import { type Office, recordStep, type Subject } from '../subject';
import { type Json, number, text } from '../values';

/** Customers' cards, addresses and balances. */
export function customers({ books }: Office) {
  function putCustomer(record: Json, known: boolean): boolean {
    const cari_kodu = text(record.cari_kodu);
    const row = books.find('CARI_HESAPLAR', cari_kodu);
    if (!cari_kodu || !text(record.cari_adi) || (known && !row)) return false;
    // Cards from terminals carry no money: what is owed stays.
    const { cari_adi, vergi_dairesi, vergi_numarasi, eposta } = record as Row<'CARI_HESAPLAR'>;
    const change = { cari_kodu, cari_adi, vergi_dairesi, vergi_numarasi, eposta };
    const { id: _, ...fresh } = record as Row<'CARI_HESAPLAR'>;
    books.put('CARI_HESAPLAR', row ? change : { ...fresh, doviz_id: 1, is_acikhesap: 1 });
    return true;
  }

  function putAddress(record: Json): boolean {
    const cari_kodu = text(record.cari_kodu);
    if (!books.find('CARI_HESAPLAR', cari_kodu) || !text(record.adres)) return false;
    const { id: _, ...row } = record as Row<'CARI_HESAP_ADRESLERI'>;
    books.put('CARI_HESAP_ADRESLERI', { ...row, cari_kodu, adres_no: number(record.adres_no) });
    return true;
  }

  function removeAddress({ cari_kodu, cari_adres_no }: Json): boolean {
    const row = books.find('CARI_HESAP_ADRESLERI', text(cari_kodu), text(cari_adres_no));
    if (row) books.remove('CARI_HESAP_ADRESLERI', row);
    return true;
  }

  return {
    dataSets: {
      [DB_TABLES.CARI_HESAP_TEMINATLARI]: (_, since) =>
        books.since('CARI_HESAPLAR', since).map(({ cari_kodu, bakiye, risklimiti }) => ({
          where: { cari_kodu },
          set: { bakiye, risklimiti },
        })),
    },
    steps: {
      0: recordStep((record) => putCustomer(record, false)),
      1: recordStep((record) => putCustomer(record, true)),
      2: recordStep(putAddress),
      3: recordStep(putAddress),
      4: recordStep(removeAddress),
    },
  } satisfies Subject;
}
