import { changedMembers } from '../../base/changes';
import { userText } from '../../domain/user';
import { followCards } from '../../store/cards/following';
import type { Address } from '../../store/customers/addresses';
import { addCard, type Card, changeCard, recodeCard } from '../../store/customers/cards';
import { vknBilgileriGetir } from '../../sync/online/taxNumber';
import {
  codeIsTaxNumber,
  type Fault,
  needsContact,
  TAX_NUMBER_MISSING,
  taxNumberFault,
  validate_cari_hesap_adresleri,
  validate_cari_hesaplar,
} from './rules';
import { texts } from './texts';

export const CARD_PAGES = '/zpages/pelmor_satis/cari/';

/**
 * The customer that the card and address pages show: his card as it was shown first, and what is typed while
 * an address is edited.
 */
export let shownCard: { cari_kodu: string; shown?: Card; typed?: Card; hasOpenCode?: boolean } = {
  cari_kodu: '',
};

followCards(() => shownCard);

export function showCard(cari_kodu: string): void {
  shownCard = { cari_kodu };
}

export interface NewCardForm extends Card, Pick<Address, 'adres' | 'tel'> {
  /** Filled from the tax register: only e-mail and phone can still be typed. */
  isLookedUp: boolean;
}

export const emptyCardForm = (): NewCardForm => ({
  cari_kodu: '',
  cari_adi: '',
  vergi_dairesi: '',
  vergi_numarasi: '',
  eposta: '',
  adres: '',
  tel: '',
  isLookedUp: false,
});

const asStored = (typed: Card): Card => ({
  cari_kodu: typed.cari_kodu,
  cari_adi: typed.cari_adi.toUpperCase(),
  vergi_dairesi: typed.vergi_dairesi.toUpperCase(),
  vergi_numarasi: typed.vergi_numarasi.toUpperCase(),
  eposta: typed.eposta.trim(),
});

/** Stores a new customer, which the card pages then show; or answers with what is wrong. */
export async function db_cari_ekle(form: NewCardForm): Promise<Fault | undefined> {
  const { isLookedUp } = form;
  const card = isLookedUp ? { ...form, eposta: form.eposta.trim() } : asStored(form);
  const code = codeIsTaxNumber() ? card.vergi_numarasi : card.cari_kodu.toUpperCase();
  if (codeIsTaxNumber() && code === '') return TAX_NUMBER_MISSING;
  if (isLookedUp && needsContact() && card.eposta === '') {
    return { text: 'E-Posta alanı boş bırakılamaz!' };
  }

  const address =
    isLookedUp || needsContact()
      ? { adres: form.adres.trim(), tel: form.tel.trim(), fax: '', konumx: '', konumy: '' }
      : undefined;
  const faults = [
    address && validate_cari_hesap_adresleri(address),
    validate_cari_hesaplar({ ...card, cari_kodu: code }),
  ];
  // The address of a looked-up customer was not typed, so its card is checked first.
  const fault = (isLookedUp ? faults.reverse() : faults).find(Boolean);
  if (fault) return fault;

  const cari_kodu = `${userText('kod_eki')}_${code}`;
  if (!(await addCard({ ...card, cari_kodu }, address))) {
    return { text: isLookedUp ? 'Cari kaydedilemedi!' : texts.codeTaken };
  }
  showCard(cari_kodu);
  return undefined;
}

const NOT_CHANGED = {
  waiting: texts.changeWaits,
  gone: texts.cardGone,
  codeTaken: texts.codeTaken,
};

/** Stores what differs from the card as it was `shown`. One that the server refused may get another code. */
export async function db_cari_duzenle(typed: Card, shown: Card): Promise<Fault | undefined> {
  const card = asStored(typed);
  const fault = validate_cari_hesaplar(card);
  if (fault) return fault;
  const changed = changedMembers(shown, typed);
  if (changed.has('cari_kodu')) {
    const prefix = `${userText('kod_eki')}_`;
    const bare = card.cari_kodu.slice(card.cari_kodu.startsWith(prefix) ? prefix.length : 0);
    if (bare === '') return { text: texts.codeMissing, field: 'cari_kodu' };
    const cari_kodu = prefix + bare.toUpperCase();
    const refusal = await recodeCard(shown.cari_kodu, { ...card, cari_kodu });
    return refusal && { text: NOT_CHANGED[refusal], field: 'cari_kodu' };
  }
  const refusal = await changeCard(card, changed);
  return refusal && { text: NOT_CHANGED[refusal] };
}

/** Fills the form from the tax register and locks it; or answers with what is wrong. */
export async function lookUpTaxNumber(form: NewCardForm): Promise<Fault | undefined> {
  const number = form.vergi_numarasi.toUpperCase();
  const fault = taxNumberFault(number);
  if (fault) return fault;
  const found = await vknBilgileriGetir(number);
  if (!found) return { text: 'Cari Bilgileri Bulunamadı!' };
  Object.assign(form, found, { cari_kodu: number, vergi_numarasi: number, isLookedUp: true });
  return undefined;
}
