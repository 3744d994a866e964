import type { HeaderEdit, HeaderField } from '../../entry/header';

/** What a start page asks for once it knows for whom and from where. */
export const NUMBER_AND_NOTES: readonly HeaderField[] = [
  'seri_no',
  'sira_no',
  'evrak_tarihi',
  'belge_no',
  'belge_tarihi',
  'aciklama',
  'sorumluluk_merkezi',
  'proje_alani',
];

/** The start page of a customer's document: for whom, from where, under which number. */
export const CUSTOMER_HEADER: readonly HeaderField[] = [
  'carisecim',
  'cariadressecim',
  'dovizlistesecim',
  'depoid',
  ...NUMBER_AND_NOTES,
];

/** The header popup of such a document. Currency and project stay as they are. */
export const HEADER_EDIT_FIELDS = CUSTOMER_HEADER.filter(
  (field) => field !== 'dovizlistesecim' && field !== 'proje_alani',
);

/** The header popup of a document that has no address to show. */
export const PLAIN_HEADER_EDIT = {
  fields: HEADER_EDIT_FIELDS.filter((field) => field !== 'cariadressecim'),
  checks: ['seri', 'sira', 'evrak_tarihi'],
  saatli: true,
} satisfies Partial<HeaderEdit>;
