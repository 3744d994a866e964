import type { Draft } from '../document/draft';
import type { Effects } from '../document/movements';
import type { DocumentContext } from '../document/types';
import type { O_EVRAK_TIPI } from '../domain/enums';
import type { Header } from '../domain/evrak';
import type { StoredKind } from '../domain/storedKinds';
import type { UserKey } from '../domain/user';
import type { HeaderCheck, HeaderEdit, HeaderForm, HeaderLayout } from '../entry/header';
import type { Text } from '../languages';
import type { RecordBuilder } from '../print/record/builders';
import type { Printed } from '../print/record/stored';
import type { Changes } from '../store/changes';
import type { DlReport } from '../store/documents/dailySummary';
import type { ListLine, ListRow } from './listLines';

/** A step stops the flow with this message. Empty: the user cancelled. */
export interface Refusal {
  refused: string;
}

export const CANCELLED: Refusal = { refused: '' };

export const isRefusal = (result: unknown): result is Refusal =>
  typeof result === 'object' && result !== null && 'refused' in result;

/**
 * A step refuses, passes, or passes with changes for the document's transaction. These are worked out
 * when it is stored, from the header with its final number.
 */
export type StepResult = Refusal | ((stored: Header) => Changes) | undefined;

export type Passed = Exclude<StepResult, Refusal>;

/** A document in the editor. One that is stored already has its row's id, and its stored state. */
export interface OpenDocument<D extends Draft = Draft> {
  readonly kind: BaseKind<D>;
  readonly draft: D;
  readonly id?: number;
  readonly before?: D;
  /** What its stored form has done to stock and balance. */
  readonly applied?: Effects;
}

/** A document with its row. The draft stays usable after an upload has removed that row. */
export interface SavedDocument<D extends Draft = Draft> extends OpenDocument<D> {
  readonly id: number;
}

/** A `PRINT_KIND`, which picks printer and design, or how a document tells its own. */
type PrintCode = number | ((evrak: Printed) => number);

/** A stored document that is about to be changed or deleted. */
export interface StoredDraft<D extends Draft = Draft> extends SavedDocument<D> {
  readonly applied: Effects;
}

/** The picture catalogue as a kind's second editor. */
export interface CatalogueChoice {
  /** Opens it where its value is 2. */
  right: UserKey;
  /** What the demo user's question calls the kind: on its buttons, and above them if that differs. */
  name: string;
  heading?: string;
  /** On the basket's main button, unless that leads to a further step. */
  completion?: string;
  /** Whether a document can be edited there; without it, every one can. */
  takes?(evrak: Header): boolean;
}

/** How a kind comes onto paper. */
export interface Printing {
  record: RecordBuilder;
  code: PrintCode;
  /** A completion offers the print where this has a printer; without it, `code`. */
  offeredWith?: PrintCode;
  /** Whether a completion offers the print at all; without it, it does. */
  isOffered?(evrak: Printed): boolean;
  /** Its record is kept as the last printed document. */
  remembered?: true;
  /** What tells that it is printed; without it, the printer's own text. */
  printedText?: string;
  /** The page on which a stored document is shown, where it has no paper. */
  shownAt?(evrak: Printed, id: number): string | undefined;
}

/** A button under a row that is not sent yet. */
export interface ListAction {
  icon: string;
  text: Text;
  color?: 'red';
  /** The header fields that `isOffered` reads. */
  fields?: readonly string[];
  isOffered(row: ListRow): boolean;
  /** True: the list has changed. */
  run(kind: BaseKind, id: number): Promise<unknown>;
}

/**
 * What a kind of document has for each step of the flow; a step that it lacks is absent. `D` is its
 * draft: lines, payment entries, or both.
 */
export interface BaseKind<D extends Draft = Draft> {
  /** Its line in the storage table. */
  stored: StoredKind;
  /** Above its start page and its list. */
  title: Text;
  /** Routes. The editor leads back to the start page, unless the last two name another. */
  pages: { start: string; list: string; afterSave?: string; afterCancel?(draft: D): string };
  /** Completed during a visit of the route, it stamps the visit and returns to the route. */
  stampsVisit?: true;
  /** Its dates carry no time: they stay as they were chosen, however late it is completed. */
  keepsDay?: true;
  /** When the orders that it is made from are no longer ticked: once it is stored, or however it ends. */
  dropsOrders?: 'stored' | 'closed';

  /** The draft of a stored header. */
  open(evrak: Partial<D['evrak']>, context: DocumentContext): D;
  editor: {
    title(draft: D): Text;
    /** Route of the screen that edits it. */
    page(document: OpenDocument<D>): string;
    catalogue?: CatalogueChoice;
    /** Covers the screen while it is completed, in place of the usual text. */
    saving?: Text;
    /** Why no stored document can be edited now. */
    fault?(): string | undefined;
    /** Readies the draft of a stored document for being changed. */
    reopened?(draft: D): void;
    /** The main button, where it leads to a further step and that completes the document. */
    next?: { icon: string; text: Text; run(document: OpenDocument<D>): Promise<void> };
  };

  // The steps of a completion, in their order.
  check?(document: OpenDocument<D>): Promise<StepResult>;
  /** Where money is taken elsewhere, it stores the document itself, with what the check has decided. */
  pay?(document: OpenDocument<D>, checked: Passed): Promise<StepResult | SavedDocument<D>>;
  /** Its entries in the daily summary. */
  summary?(draft: D, stored: D['evrak']): Omit<DlReport, 'tarih'>[];
  /** What else changes with its row, besides stock and balance. Nothing before: new; nothing after: deleted. */
  changes?(before: D | undefined, after: D | undefined): Changes;
  /** Said in place of the usual text when storing fails. */
  failedText?: Text;
  /** Said in place of the usual notice when it waits for an upload. Empty: nothing is said. */
  savedText?(document: SavedDocument<D>): Text | undefined;
  print?: Printing;
  /** The page that takes the editor's place, instead of upload, print and the way back. */
  continuesAt?(document: SavedDocument<D>): string;
  /** A question, asked after the print, that may answer with another page to leave for. */
  offer?(document: SavedDocument<D>): (() => Promise<string | undefined>) | undefined;

  list: {
    /** The types of its rows, where they are more than its own. */
    tips?: readonly O_EVRAK_TIPI[];
    /** What a row says of a document that is not sent yet, and of one that is, if those are listed. */
    unsent: readonly ListLine[];
    sent?: readonly ListLine[];
    actions: readonly ListAction[];
    /** Where it is not the kind's own. */
    title?: Text;
    /** Said in place of the usual text when it has no rows. */
    empty?: Text;
    /** Where the menu leads to the list: the button that begins a new document. */
    create?: { text: Text; run(): Promise<void> };
    /** Where its documents are no part of an upload run: what its send button does. */
    send?(): Promise<void>;
    /** What a tap on a sent row offers. Without it, the tap asks whether to print again. */
    sentActions?: readonly ListAction[];
    /** That tap prints without asking. */
    reprintsAtOnce?: true;
    /** A button above the rows. */
    button?: { icon: string; text: Text; run(): Promise<void> };
  };
  /** The popup in which the header of a stored document is changed. */
  headerEdit?: Omit<HeaderEdit, 'evrak' | 'kaydet'>;
  beforeDelete?(document: SavedDocument<D>): Promise<StepResult>;
}

/** A kind whose documents begin on a start page. */
export interface Kind<D extends Draft = Draft> extends BaseKind<D> {
  start: {
    /** Above its start page, where that is not the title of its list. */
    title?: Text;
    layout: HeaderLayout;
    /** The right to begin one, where its menu entry opens with others too. */
    right?: UserKey;
    /** In the order in which they are made. */
    checks: readonly HeaderCheck[];
    /** Once a document is stored, the page keeps what was entered: only the number is another. */
    keepsEntries?: true;
    /** Another way to begin, offered below the fields. */
    link?: { icon: string; text: Text; page: string };
    /** Drawn below the fields. After `leaveFor`, the back key finds the page as it was. */
    below?(form: HeaderForm, leaveFor: (page: string) => void): unknown;
    /** Why no document can be started now. */
    fault?(): string | undefined;
    /** The new document of a form that has passed the checks. */
    create(form: HeaderForm): D | Refusal | Promise<D | Refusal>;
    /** Once its document number is known to be free: may refuse it, or fetch its lines. */
    prepare?(draft: D): Promise<Refusal | undefined>;
    /** When the page opens; a refusal closes it. */
    connect?(): Promise<Refusal | undefined>;
    /** May complete it without the editor. */
    complete?(document: OpenDocument<D>): Promise<SavedDocument<D> | Refusal | undefined>;
  };
}
