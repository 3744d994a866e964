/*
 * Decides whether a customer card, a tax number or an address can be accepted, and names the first
 * thing wrong with it. Each check builds a list of rules whose conditions are already worked out,
 * and firstFault takes the first that fails, so the order of a list decides which message is
 * given. User settings, read anew at each check, switch some of the rules on.
 */
import { isNumeric } from '../../base/numbers';
import { isEmail } from '../../base/text';
import { userNumber } from '../../domain/user';
import type { Text } from '../../languages';
import type { Address } from '../../store/customers/addresses';
import type { Card } from '../../store/customers/cards';
import { texts } from './texts';

/** What is wrong with a form, and the field that then gets the focus. */
export interface Fault {
  text: Text;
  field?: keyof Card | keyof Address;
}

type Rule = [fails: boolean, text: Text, field?: Fault['field']];

/**
 * When no rule fails, the empty array leaves text undefined, and so is the result. A rule without
 * a field gives a fault without that key.
 */
function firstFault(rules: readonly Rule[]): Fault | undefined {
  const [, text, field] = rules.find(([fails]) => fails) ?? [];
  return text === undefined ? undefined : { text, ...(field && { field }) };
}

export const codeIsTaxNumber = (): boolean => userNumber('yeni_cari_kod_kimlik_kullansin') === 1;
export const needsContact = (): boolean => userNumber('yeni_cari_iletisim_bilgileri_zorunlu') === 1;

/**
 * Empty text passes, so a field that may stay blank needs no rule of its own.
 */
const isNoNumber = (text: string): boolean => text !== '' && !isNumeric(text);

/**
 * Length 0 passes, because the callers decide whether a number may be missing. A number of 5
 * digits fails by its length; 10 letters pass that rule and fail the next.
 */
const taxNumberRules = (number: string): Rule[] => [
  [![0, 10, 11].includes(number.length), texts.taxNumberWrong, 'vergi_numarasi'],
  [isNoNumber(number), texts.taxNumberNotNumeric, 'vergi_numarasi'],
];

export const TAX_NUMBER_MISSING = {
  text: texts.taxNumberMissing,
  field: 'vergi_numarasi',
} satisfies Fault;

/** For a number that is to be looked up. */
export const taxNumberFault = (number: string): Fault | undefined =>
  number === '' ? TAX_NUMBER_MISSING : firstFault(taxNumberRules(number));

export function validate_cari_hesaplar(card: Card): Fault | undefined {
  const { cari_kodu, cari_adi, vergi_dairesi, vergi_numarasi, eposta } = card;
  const needsTaxData = userNumber('yeni_cari_vkn_zorunlu') === 1;
  return firstFault([
    [!codeIsTaxNumber() && cari_kodu === '', texts.codeMissing, 'cari_kodu'],
    [cari_adi === '', texts.nameMissing, 'cari_adi'],
    [needsTaxData && vergi_numarasi === '', texts.taxNumberMissing, 'vergi_numarasi'],
    [needsTaxData && vergi_dairesi === '', texts.taxOfficeMissing, 'vergi_dairesi'],
    ...taxNumberRules(vergi_numarasi),
    [needsContact() && eposta === '', 'E-Posta Boş Geçilemez!'],
    [eposta !== '' && !isEmail(eposta), 'Geçerli bir E-Posta girilmelidir!'],
  ]);
}

export const validate_cari_hesap_adresleri = (address: Address): Fault | undefined =>
  firstFault([
    [address.adres === '', texts.addressMissing, 'adres'],
    [needsContact() && address.tel === '', 'Telefon Boş Geçilemez!'],
    [isNoNumber(address.tel), texts.phoneNotNumeric],
    [isNoNumber(address.fax), texts.faxNotNumeric],
    [isNoNumber(address.konumx), texts.positionNotNumeric, 'konumx'],
    [isNoNumber(address.konumy), texts.positionNotNumeric, 'konumy'],
  ]);
