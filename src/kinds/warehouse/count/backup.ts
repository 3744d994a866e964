import { Queue } from '../../../base/queue';
import type { SayimEvrak } from '../../../document/count';
import type { BaseDocument } from '../../../document/document';
import type { StokItem } from '../../../document/types';
import { backupEvrak, backupLines } from '../../../store/documents/countBackups';

const backups = new WeakMap<BaseDocument, RunningBackup>();

export const backupOf = (document: BaseDocument): RunningBackup | undefined =>
  backups.get(document);

/** Backs a document up from its next change on: into a new row, or the one it was resumed from. */
export function keepBackup<D extends BaseDocument<SayimEvrak>>(document: D, id?: number): D {
  backups.set(document, new RunningBackup(document, id));
  return document;
}

/** Writes the backup of a count, one write at a time; each takes along all that has changed while the last was under way. */
class RunningBackup {
  private readonly writes = new Queue();
  private readonly changed = new Set<StokItem>();
  /** Whether the row and its journal hold the document, but for the lines in `changed`. */
  private isInStep = false;
  private isDue = false;
  private hasJournal = false;

  constructor(
    private readonly document: BaseDocument<SayimEvrak>,
    private id: number | undefined,
  ) {
    document.onDipToplamChanged.subscribe(({ satirlar }) => {
      if (!satirlar) this.isInStep = false;
      for (const line of satirlar ?? []) this.changed.add(line);
      this.schedule();
    });
  }

  /** Folds the journal into the row, and makes up for a write that has failed. */
  writeWhole(): void {
    if (this.document.isClosed || !(this.hasJournal || this.isDue)) return;
    this.isInStep = false;
    this.schedule();
  }

  /** The id of its row, if it has one, once nothing is left to write. */
  async settledId(): Promise<number | undefined> {
    await this.writes.idle();
    return this.id;
  }

  private schedule(): void {
    this.isDue = true;
    this.writes
      .add(() => this.write())
      .catch((error: unknown) => {
        // The count goes on; the next write makes up for this one.
        console.error('The backup was not written', error);
      });
  }

  private async write(): Promise<void> {
    if (!this.isDue) return;
    const { evrak, stok_listesi, context } = this.document;
    const lines = [...this.changed];
    const id = this.isInStep ? this.id : undefined;
    this.changed.clear();
    this.isDue = false;
    this.isInStep = true;
    this.hasJournal = id !== undefined;
    try {
      if (id !== undefined) {
        await backupLines(
          id,
          lines.map((line) => [stok_listesi.lastIndexOf(line), line]),
        );
      } else {
        // An edit that is resumed becomes a document of its own, also when the original is long sent.
        const { uuid: _, ...anonymous } = evrak;
        this.id = await backupEvrak(context.isStored ? anonymous : evrak, this.id);
      }
    } catch (error) {
      this.isInStep = false;
      this.isDue = true;
      throw error;
    }
  }
}
