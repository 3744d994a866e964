import type { Header } from '../../domain/evrak';
import { NO_TAX_NUMBER } from '../../domain/user';
import { db } from '../../store/databases';
import { table } from '../../store/tables';

export const PERSON = 1;
export const COMPANY = 2;

/** The buyer on the electronic document that the terminal issues. */
export type CustomerParty = {
  TaxNumber: string;
  Country: string;
  City: string;
  District: string;
  CompanyName: string;
} & (
  | { CustomerType: typeof PERSON; FirstName: string; FamilyName: string }
  | { CustomerType: typeof COMPANY; IsEFaturaMerchant: boolean; TaxOfficeName: string }
);

type Row = Record<'cari_adi' | 'vergi_numarasi' | 'adres_il' | 'adres_ilce', string | null> & {
  is_efatura: number | null;
};

/** The buyer of a document as far as the master data know him; nothing for an unknown customer. */
export async function storedBuyer(
  evrak: Header,
  needsAddress = false,
): Promise<CustomerParty | undefined> {
  const row = await db.row<Row>(
    `SELECT c.cari_adi, c.vergi_numarasi, c.is_efatura, a.adres_il, a.adres_ilce
     FROM ${table('CARI_HESAPLAR')} c
     ${needsAddress ? '' : 'LEFT'} JOIN ${table('CARI_HESAP_ADRESLERI')} a ON a.cari_kodu = c.cari_kodu AND a.adres_no = ?
     WHERE c.cari_kodu = ?`,
    [evrak.cari_adres_no ?? null, evrak.cari_kodu ?? ''],
  );
  if (!row) return undefined;
  const name = row.cari_adi ?? '';
  const common = {
    TaxNumber: row.vergi_numarasi || NO_TAX_NUMBER,
    Country: 'Türkiye',
    City: row.adres_il ?? '',
    District: row.adres_ilce ?? '',
  };
  if (common.TaxNumber.length === 10) {
    const IsEFaturaMerchant = Number(row.is_efatura) === 1;
    return {
      CustomerType: COMPANY,
      ...common,
      CompanyName: name,
      IsEFaturaMerchant,
      TaxOfficeName: '',
    };
  }
  const [, FirstName = name, FamilyName = ''] = /^(.*) (.*)$/s.exec(name.trim()) ?? [];
  return {
    CustomerType: PERSON,
    ...common,
    CompanyName: '',
    FirstName: FirstName.trim(),
    FamilyName,
  };
}

/** A company never is: its tax office is always asked for. */
export const isComplete = (buyer: CustomerParty): boolean =>
  buyer.CustomerType === PERSON &&
  [buyer.FirstName, buyer.FamilyName, buyer.City, buyer.District].every(Boolean);

/** ASCII digits and punctuation. */
const NOT_IN_NAMES = /[!-@[-`{-~]/;

/** The first thing that is wrong with what the user has entered. */
export function buyerFault(buyer: CustomerParty): string | undefined {
  if (buyer.CustomerType === COMPANY) {
    // Without a place there are no offices to choose from: that is said below.
    if (buyer.District && !buyer.TaxOfficeName) return 'Müşteri Vergi Dairesi boş bırakılamaz!';
    if (!buyer.CompanyName) return 'Müşteri Firma Adı boş bırakılamaz!';
    if (!/^\d{10}$/.test(buyer.TaxNumber))
      return 'Müşteri VKN, 10 haneli nümerik bir değer olmalıdır!';
  } else {
    if (!buyer.FirstName || !buyer.FamilyName) return 'Müşteri İsim ve Soyisim boş bırakılamaz!';
    if (NOT_IN_NAMES.test(buyer.FirstName + buyer.FamilyName)) {
      return 'Müşteri İsim ve Soyisim özel karakterler içeremez!';
    }
    if (!/^\d{11}$/.test(buyer.TaxNumber))
      return 'Müşteri TCKN, 11 haneli nümerik bir değer olmalıdır!';
  }
  if (!buyer.City) return 'Müşteri Şehir seçimi yapılmalıdır!';
  return buyer.District ? undefined : 'Müşteri İlçe seçimi yapılmalıdır!';
}
