import { makePubSubContext } from '../../base/channel';
import { Queue } from '../../base/queue';
import { pause } from '../../platform/serial/link';
import {
  backupLabelPrintDoc,
  backupProgress,
  type QueuedLabel,
} from '../../store/documents/labelQueueBackup';
import { PrintRefused } from '../refused';

/*
 * The queue is saved whole at every edit, and after a printed copy only how far it has come. A waiting label is
 * made anew when its turn comes, as prices change meanwhile.
 */

/** Milliseconds from the end of a copy to the start of the next. */
const GAP = 750;

export type QueueState = 'none' | 'held' | 'printing' | 'error' | 'completed';

/** Labels that wait, and the loop that prints them one copy at a time. Every change is saved. */
export class LabelQueue {
  /** The labels that are being made, one after the other. They are still admitted. */
  readonly making = new Queue();
  items: QueuedLabel[] = [];
  state: QueueState = 'none';
  readonly onChange = makePubSubContext();
  readonly onFailure = makePubSubContext<unknown>();
  private isLooping = false;
  private readonly saves = new Queue();
  /** The save that has not begun yet: it will hold all that is added until then. */
  private nextSave: Promise<void> | undefined;

  constructor(
    private readonly sendCopy: (item: QueuedLabel) => Promise<unknown>,
    private readonly gap = () => pause(GAP),
  ) {}

  /** It only collects items for the back office: none has a printer. */
  get sadece_evrak(): boolean {
    return this.nextToPrint() === undefined;
  }

  private nextToPrint(): QueuedLabel | undefined {
    return this.items.find(({ url, bluetoothAddr }) => url || bluetoothAddr);
  }

  /** What was saved, and is not here already, joins what waits. */
  restore(saved: readonly QueuedLabel[]): void {
    const known = new Set(this.items.map(({ uuid }) => uuid));
    const others = saved.filter(({ uuid }) => !known.has(uuid));
    if (others.length === 0) return;
    const state = this.items.length > 0 ? this.state : 'held';
    this.items.push(...others);
    this.become(state);
  }

  /** Before every label, queued or not. Fails with a `PrintRefused` while the queue is in the way. */
  admit(): void {
    if (this.state === 'printing')
      throw new PrintRefused('Yazıcı kuyruğu çalışırken baskıya gönderim yapılamaz.');
    if (this.state === 'error')
      throw new PrintRefused('Yazıcı kuyruğundaki hata sebebiyle işleme devam edilemiyor.');
    if (this.state === 'completed') this.become('none');
  }

  /** A label that can't be saved is not added. */
  async add(label: Omit<QueuedLabel, 'uuid'>): Promise<void> {
    const item = { uuid: crypto.randomUUID(), ...label };
    this.items.push(item);
    this.become('held');
    this.nextSave ??= this.saves.add(() => {
      this.nextSave = undefined;
      return backupLabelPrintDoc(this);
    });
    await this.nextSave.catch((error) => {
      this.drop(item);
      this.become(this.items.length > 0 ? this.state : 'none');
      throw error;
    });
  }

  setCount(item: QueuedLabel, count: number): Promise<void> {
    item.count = count;
    return this.save();
  }

  /** Only shows the new order: `save` follows when the row is let go. */
  move(item: QueuedLabel, position: number): void {
    if (this.state === 'printing' || !this.drop(item)) return;
    this.items.splice(position, 0, item);
    this.onChange.publish();
  }

  /** Does nothing to an item that has been printed meanwhile. */
  async remove(...items: QueuedLabel[]): Promise<void> {
    const dropped = items.filter((item) => this.drop(item));
    if (dropped.length > 0) await this.save(this.items.length > 0 ? this.state : 'none');
  }

  clear(): Promise<void> {
    this.items = [];
    return this.save('none');
  }

  save(state = this.state): Promise<void> {
    this.become(state);
    return backupLabelPrintDoc(this);
  }

  /** A copy that is on its way still counts. */
  pause(): Promise<void> {
    return this.save('held');
  }

  /**
   * Prints what has a printer. Resolves when the loop that it has started stops; one that is still running
   * just goes on.
   */
  async start(): Promise<void> {
    if (this.sadece_evrak) return;
    this.become('printing');
    if (this.isLooping) return;
    this.isLooping = true;
    let item = this.nextToPrint();
    while (item && this.state === 'printing') {
      await this.printCopy(item);
      if (!this.sadece_evrak) await this.gap();
      item = this.nextToPrint();
    }
    this.isLooping = false;
    // The others wait for the back office.
    if (!item && this.state === 'printing') await this.pause();
  }

  private async printCopy(item: QueuedLabel): Promise<void> {
    try {
      await this.sendCopy(item);
    } catch (error) {
      if (this.items.includes(item)) this.fail(error);
      return;
    }
    await this.countCopy(item).catch((error) => this.fail(error));
  }

  private async countCopy(item: QueuedLabel): Promise<void> {
    const position = this.items.indexOf(item);
    // Deleted or cancelled while it was on its way.
    if (position < 0) return;
    item.count -= 1;
    if (item.count <= 0) this.drop(item);
    if (this.items.length === 0) return this.save('completed');
    if (position > 0) return this.save();
    this.onChange.publish();
    await backupProgress(item);
  }

  private fail(error: unknown): void {
    if (this.items.length > 0) this.become('error');
    this.onFailure.publish(error);
  }

  private drop(item: QueuedLabel): boolean {
    const position = this.items.indexOf(item);
    if (position >= 0) this.items.splice(position, 1);
    return position >= 0;
  }

  private become(state: QueueState): void {
    this.state = state;
    this.onChange.publish();
  }
}
