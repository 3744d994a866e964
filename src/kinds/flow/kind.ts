import type { StorageValues } from '../../base/storage';
import type { BaseDocument } from '../../document/document';
import type { Evrak } from '../../document/types';
import type { DocumentKind, StoredKind } from '../../domain/storedKinds';
import type {
  HeaderCheck,
  HeaderEdit,
  HeaderField,
  HeaderForm,
  HeaderLayout,
} from '../../entry/header';
import type { Text } from '../../languages';
import type { VERI_TIPI } from '../../store/documents/dailySummary';
import type { ListLine } from './listLines';

/** A road ends here, with what the user is told; without a text the user has just said so. */
export interface Refusal {
  refused: string;
}

/** What the header of a new document has besides what all headers have. */
export interface Particulars {
  evrak: Partial<Evrak>;
}

export interface ListedKind {
  document: StoredKind;
  /** Above its pages. */
  title: Text;
  /** What its list says of a document that is not sent yet, and of one that is. */
  lines: { unsent: readonly ListLine[]; sent: readonly ListLine[] };
}

/**
 * What is particular to a kind on the roads that all documents take. How it is stored, numbered and
 * sent stands in `documentKinds`.
 */
export interface Kind extends ListedKind {
  document: DocumentKind;

  /** Its start page: the fields, and what they are checked for, in order. */
  header: HeaderLayout;
  checks: readonly HeaderCheck[];
  particulars(form: HeaderForm): Particulars | Promise<Particulars | Refusal>;
  /** The last word on a new document, when its number is known to be free. */
  mayOpen?(evrak: Partial<Evrak>): Promise<Refusal | undefined>;

  /** The popup in which the header of a stored document is changed. */
  headerEdit?: Omit<HeaderEdit, 'evrak_baslik' | 'evrak' | 'kaydet'> & { evrak_baslik: Text };

  /** Under what a normal document and a return stand in the daily summary. */
  ozet?: { normal: VERI_TIPI; iade: VERI_TIPI };

  /** Why no document can be started now; why no stored one can be edited. */
  startFault?(): string | undefined;
  editFault?(): string | undefined;

  /** Checks a document that is about to be stored, and says which stored values go with it. */
  beforeStoring?(
    document: BaseDocument,
    doc_index?: number,
  ): Promise<Refusal | ((evrak: Evrak) => StorageValues)>;
  /** Stored values that go with a change of the header, and with a delete. */
  renumbered?(before: Evrak, after: Evrak): StorageValues;
  deleted?(document: BaseDocument): Promise<StorageValues>;
}

/** The header of documents that a customer gets: for whom, from where, under which number. */
export const CUSTOMER_HEADER: readonly HeaderField[] = [
  'carisecim',
  'cariadressecim',
  'dovizlistesecim',
  'depoid',
  'seri_no',
  'sira_no',
  'evrak_tarihi',
  'belge_no',
  'belge_tarihi',
  'aciklama',
  'sorumluluk_merkezi',
  'proje_alani',
];

/** What the popup shows of it later. Currency and project stay as they are. */
export const HEADER_EDIT_FIELDS = CUSTOMER_HEADER.filter(
  (field) => field !== 'dovizlistesecim' && field !== 'proje_alani',
);
