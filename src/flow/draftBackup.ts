import { Queue } from '../base/queue';
import { BaseDocument } from '../document/document';
import type { Draft } from '../document/draft';
import type { StokItem } from '../document/types';
import { onHidden } from '../platform/tab';
import {
  backupEvrak,
  backupLines,
  type Edited,
  leaveBackup,
  removeBackupEvrak,
} from '../store/documents/draftBackups';
import type { Passed } from './kind';

const backups = new WeakMap<Draft, RunningBackup>();
const writes = new Queue();

/** Ends when all backups are written. Before that, one that was just left may lack its last lines. */
export const backupsWritten = (): Promise<void> => writes.idle();

export const backupOf = (draft: Draft): RunningBackup | undefined => backups.get(draft);

/** Backs a document up from its next change on: into a new row, or the one it was resumed from. */
export function keepBackup<D extends Draft>(draft: D, id?: number): D {
  const backup = backups.get(draft) ?? new RunningBackup(draft);
  if (id !== undefined) backup.id = id;
  backups.set(draft, backup);
  return draft;
}

/** Backs up a change that no total tells of. */
export const noteChange = (draft: Draft): void => backups.get(draft)?.noteChange();

/** What becomes of the backup in the transaction that stores its document. */
export async function endBackup(draft: Draft): Promise<Passed> {
  const id = await backupOf(draft)?.settledId();
  return id === undefined ? undefined : () => ({ statements: removeBackupEvrak(id) });
}

/** One write at a time; each takes along all that has changed while the last was under way. */
class RunningBackup {
  /** Of its row, if it has one. */
  id: number | undefined;
  private readonly changed = new Set<StokItem>();
  /** Whether the row and its journal hold the document, but for the lines in `changed`. */
  private isInStep = false;
  private isDue = false;
  private hasJournal = false;
  private edited: Edited | undefined;
  private left = new AbortController();

  constructor(private readonly draft: Draft) {
    if (!(draft instanceof BaseDocument)) return;
    draft.onDipToplamChanged.subscribe(({ satirlar }) => {
      if (!satirlar) this.isInStep = false;
      for (const line of satirlar ?? []) this.changed.add(line);
      this.schedule();
    });
  }

  /** From now on it counts as interrupted when the page is ended. */
  opened(edited: Edited): void {
    this.edited = edited;
    this.left = new AbortController();
    onHidden(() => this.writeWhole(), this.left.signal);
  }

  /** The document has left its editor, stored or not. */
  closed(): void {
    if (!this.edited) return;
    this.left.abort();
    this.writeWhole();
    this.enqueue(async () => {
      this.edited = undefined;
      if (this.id !== undefined) await leaveBackup(this.id);
    });
  }

  noteChange(): void {
    this.isInStep = false;
    this.schedule();
  }

  /** Folds the journal into the row, and makes up for a write that has failed. */
  writeWhole(): void {
    if (this.draft.isClosed || !(this.hasJournal || this.isDue)) return;
    this.noteChange();
  }

  /** The id of its row, if it has one, once nothing is left to write. */
  async settledId(): Promise<number | undefined> {
    await writes.idle();
    return this.id;
  }

  private schedule(): void {
    this.isDue = true;
    this.enqueue(() => this.write());
  }

  private enqueue(work: () => Promise<void>): void {
    writes.add(work).catch((error: unknown) => {
      // Work goes on; the next write makes up for this one.
      console.error('The backup was not written', error);
    });
  }

  private async write(): Promise<void> {
    if (!this.isDue) return;
    const { draft, edited } = this;
    const lines = [...this.changed];
    const id = this.isInStep ? this.id : undefined;
    this.changed.clear();
    this.isDue = false;
    this.isInStep = true;
    this.hasJournal = id !== undefined;
    try {
      if (id !== undefined && draft instanceof BaseDocument) {
        await backupLines(
          id,
          lines.map((line) => [draft.stok_listesi.lastIndexOf(line), line]),
        );
      } else {
        const { uuid: _, ...evrak } = draft.evrak;
        // What becomes of an edit once the original is sent is no repeat of that.
        this.id = await backupEvrak(edited?.original ? evrak : draft.evrak, this.id, edited);
      }
    } catch (error) {
      this.isInStep = false;
      this.isDue = true;
      throw error;
    }
  }
}
