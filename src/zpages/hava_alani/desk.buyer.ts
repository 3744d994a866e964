import { pesin_musteri_adresi } from '../../base/settings';
import { NO_TAX_NUMBER } from '../../domain/user';
import type { Text } from '../../languages';
import { findTaxpayer, type Taxpayer } from '../../store/airport';
import { texts } from './desk.texts';

/** Who pays the fee, as it stands in the form. */
export interface Buyer {
  bilgileri_gizli: boolean;
  vergi_numarasi: string;
  cari_adi: string;
  vergi_dairesi: string;
  cari_adres: string;
  /** With any, the buyer gets an e-invoice, and the name is the register's. */
  mailboxes: readonly Taxpayer[];
  /** Id of the chosen mailbox. */
  alias_secim2: string;
}

export const newBuyer = (bilgileri_gizli = true): Buyer => ({
  bilgileri_gizli,
  vergi_numarasi: bilgileri_gizli ? NO_TAX_NUMBER : '',
  cari_adi: bilgileri_gizli ? 'PESIN MUSTERI' : '',
  vergi_dairesi: '',
  cari_adres: bilgileri_gizli ? pesin_musteri_adresi : '',
  mailboxes: [],
  alias_secim2: '',
});

export const isEfaturaCari = ({ mailboxes }: Buyer): boolean => mailboxes.length > 0;

/** Looks the number up among those who receive e-invoices. */
export async function efatura_kontrol(buyer: Buyer): Promise<void> {
  buyer.vergi_numarasi ||= NO_TAX_NUMBER;
  const number = buyer.vergi_numarasi;
  const mailboxes = number === NO_TAX_NUMBER ? [] : await findTaxpayer(number);
  const [first] = mailboxes;
  if (number !== buyer.vergi_numarasi || first?.id === buyer.mailboxes[0]?.id) return;
  // Without a match, the name of the taxpayer before must not stay under another number.
  Object.assign(buyer, {
    mailboxes,
    cari_adi: first?.Title ?? '',
    alias_secim2: String(first?.id ?? ''),
  });
}

export function buyerFault(buyer: Buyer): Text | undefined {
  const { length } = buyer.vergi_numarasi;
  const name = buyer.cari_adi.trim();
  if (!name) return texts.nameRequired;
  if (!buyer.cari_adres.trim()) return texts.addressRequired;
  if (length < 10) return texts.numberTooShort;
  if (length === 10 && !buyer.vergi_dairesi.trim()) return texts.taxOfficeRequired;
  if (length > 11) return texts.numberTooLong;
  return isEfaturaCari(buyer) || name.includes(' ') ? undefined : texts.surnameRequired;
}

/** What a hire keeps of its buyer. An identity number has no tax office. */
export function buyerRecord({ mailboxes, alias_secim2, ...buyer }: Buyer) {
  return {
    cari_adres: buyer.cari_adres,
    vergi_dairesi: buyer.vergi_numarasi.length === 11 ? '' : buyer.vergi_dairesi,
    VergiKimlikNo: buyer.vergi_numarasi,
    PostBoxAlias: mailboxes.find(({ id }) => String(id) === alias_secim2)?.PostBoxAlias ?? '',
    SenderBoxAlias: mailboxes[0]?.SenderBoxAlias ?? '',
    Tipi: mailboxes[0]?.Tipi ?? '',
    Title: buyer.cari_adi,
  };
}
