import type { Numeral } from '../../base/numbers';
import { EVRAK_TURU } from '../../document/types';
import { EDOC_TYPE, EVRAK_SERI_TIP } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { E_DOCUMENT_NAMES } from '../../domain/storedKinds';
import { type UserKey, userNumber, userText } from '../../domain/user';
import {
  type HeaderCheck,
  type HeaderForm,
  headerFault,
  type SecilenCari,
} from '../../entry/header';
import { isRefusal, type Refusal } from '../../flow/kind';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { nextDocumentNumber, nextNumber } from '../../store/documents/counters';

/** Customers who get paper only: the setting lists the beginnings of their codes. */
export function faturaKesilmeyecekCariMi(cari_kodu: string): boolean {
  return userText('fatura_kesilmeyecek_cariler')
    .split(',')
    .map((prefix) => prefix.trim())
    .some((prefix) => prefix !== '' && cari_kodu.startsWith(prefix));
}

/** A right that names the document type; what a server doesn't send names none. */
const forcedType = (right: UserKey): Numeral | undefined => {
  const type = userText(right) === '' ? 2 : userNumber(right);
  return type === 2 ? undefined : type;
};

const isOn = (setting: UserKey): boolean => userNumber(setting) === 1;

const gets = (cari: SecilenCari | undefined): boolean => Number(cari?.is_efatura) === 1;

/** The document type as the rights of electronic documents have it. */
export function eDocumentType(chosen: Numeral, cari: SecilenCari | undefined): string {
  const forInvoices = gets(cari) ? forcedType('yetki_evrak_turu_efatura') : undefined;
  if (forInvoices !== undefined) return String(forInvoices);
  const staysDispatch = isOn('is_eirsaliye') && Number(chosen) === EVRAK_TURU.IRSALIYE;
  return String((staysDispatch ? undefined : forcedType('yetki_evrak_turu_earsiv')) ?? chosen);
}

/** The counter of the electronic documents that a document belongs to; nothing on paper. */
export function eDocumentKey(evrak_turu: Numeral, cari: SecilenCari | undefined) {
  if (faturaKesilmeyecekCariMi(cari?.cari_kodu ?? '')) return undefined;
  if (isOn('is_eirsaliye') && Number(evrak_turu) === EVRAK_TURU.IRSALIYE) {
    return EVRAK_SERI_TIP.SERI_EIRSALIYE;
  }
  if (isOn('is_efatura') && gets(cari)) return EVRAK_SERI_TIP.SERI_EFATURA;
  return isOn('is_earsiv') ? EVRAK_SERI_TIP.SERI_EARSIV : undefined;
}

const EDOC_TYPES: Readonly<Partial<Record<EVRAK_SERI_TIP, EDOC_TYPE>>> = {
  [EVRAK_SERI_TIP.SERI_EARSIV]: EDOC_TYPE.EARSIV,
  [EVRAK_SERI_TIP.SERI_EFATURA]: EDOC_TYPE.EFATURA,
  [EVRAK_SERI_TIP.SERI_EIRSALIYE]: EDOC_TYPE.EIRSALIYE,
};

/** What a document says of the counter that numbers it, and of the electronic kind this makes it. */
export const numberedBy = (key: EVRAK_SERI_TIP) => ({
  seri_kaynak: key,
  edoc_type: EDOC_TYPES[key] ?? EDOC_TYPE.YOK,
});

/** Says which series the back office has not given: the page shows the one for paper. */
export const missingSeries = (key: EVRAK_SERI_TIP): string =>
  [
    new Map<string, string>(Object.entries(E_DOCUMENT_NAMES)).get(key),
    ceviriGetir(words.seriesMissing),
  ]
    .filter(Boolean)
    .join(': ');

/** The next series and number of a counter; an electronic document gets its document number and its id too. */
export async function nextOf(key: EVRAK_SERI_TIP): Promise<Header | Refusal> {
  const next = await nextNumber(key);
  if (!next.seri) return { refused: missingSeries(key) };
  const number = { seri_no: next.seri, sira_no: next.sira, numara_onerildi: true as const };
  return numberedBy(key).edoc_type === EDOC_TYPE.YOK
    ? number
    : { ...number, belge_no: await nextDocumentNumber(key, next), ettn: crypto.randomUUID() };
}

/**
 * Type and number of an invoice or dispatch note that goes out electronically where it can. On paper it
 * keeps the page's number, which is counted by `paperKey` and has to pass `paperChecks`.
 */
export async function issuedTo(
  cari: SecilenCari | undefined,
  form: HeaderForm,
  paperKey: EVRAK_SERI_TIP,
  paperChecks: readonly HeaderCheck[],
) {
  const chosen = form.values.evrak_turu;
  if (faturaKesilmeyecekCariMi(cari?.cari_kodu ?? '')) {
    return { evrak_turu: chosen, belge_no: '', ...numberedBy(paperKey) };
  }
  const evrak_turu = eDocumentType(chosen, cari);
  const key = eDocumentKey(evrak_turu, cari);
  const fault = key ? undefined : headerFault(form, paperChecks);
  if (fault) return { refused: fault };
  if (!key) return { evrak_turu, ...numberedBy(paperKey) };
  const number = await nextOf(key);
  if (isRefusal(number)) return number;
  return { evrak_turu, ...number, sira_no: String(number.sira_no), ...numberedBy(key) };
}
