import { makePubSubContext } from '../../base/channel';
import { exact } from '../../base/rounding';
import { CONNECTION_TYPE } from '../../domain/enums';
import { withBluetooth } from '../../platform/bluetooth';
import { DeviceError } from '../../platform/deviceError';
import { openWiredPort } from '../../platform/serial/wiredPort';
import type { Scale } from './settings';
import { WeightReader } from './weightReader';

/** Milliseconds for which bytes are collected before they are read. */
const TICK = 42;
/** Milliseconds without a weight after which the last one may not be what lies on the scale. */
const SILENCE = 3000;

export interface ScaleReading {
  /** The gross weight, in kilograms. */
  tartim: number;
  /** The weight above the tare. */
  dara: number;
}

interface Listener {
  onOpen(): void;
  onData(bytes: Uint8Array): void;
  stop: AbortSignal;
}

const untilAborted = (...signals: AbortSignal[]): Promise<unknown> =>
  new Promise((resolve) => {
    const any = AbortSignal.any(signals);
    if (any.aborted) resolve(undefined);
    else any.addEventListener('abort', resolve);
  });

/** Holds the link until it is stopped, lost, or wanted for a print. */
async function listen(scale: Scale, { onOpen, onData, stop }: Listener): Promise<void> {
  if (scale.connection_type === CONNECTION_TYPE.BLUETOOTH) {
    const hold = async ({ wanted, lost }: Record<'wanted' | 'lost', AbortSignal>) => {
      onOpen();
      await untilAborted(stop, wanted, lost);
    };
    return withBluetooth(scale.terazi_addr, hold, onData);
  }
  if (scale.connection_type !== CONNECTION_TYPE.USB)
    throw new DeviceError('Bağlantı birimi desteklenmiyor.');
  const lost = new AbortController();
  const events = { onData, onLost: () => lost.abort() };
  const ids = { usbVendorId: Number(scale.terazi_vid), usbProductId: Number(scale.terazi_pid) };
  const link = await openWiredPort(ids, events);
  onOpen();
  await untilAborted(stop, lost.signal);
  await link.close();
  lost.signal.throwIfAborted();
}

/** Reads one scale at a time, and keeps its tare. */
export class Terazi {
  /** Whenever the weight or the tare changes. */
  readonly liveScaleResult = makePubSubContext<ScaleReading>();
  /** A scale that was being read can't be reached any more. Its tare stays for the next `listenAlive`. */
  readonly onLost = makePubSubContext();
  /** True when the scale falls silent, though it should send without end; false when it speaks again. */
  readonly onSilence = makePubSubContext<boolean>();
  private isSilent = false;
  private silence: ReturnType<typeof setTimeout> | undefined;
  private tartimKg = 0;
  private bellekKg = 0;
  private live = new AbortController();
  private ended: Promise<unknown> = Promise.resolve();

  /** Takes the place of a running reading. Resolves when the scale is connected; rejects when it can't be. */
  listenAlive(scale: Scale | undefined): Promise<void> {
    if (!scale) return Promise.reject(new DeviceError('Terazi bağlantı ayarları yapılmalıdır!'));
    this.live.abort();
    this.live = new AbortController();
    const stop = this.live.signal;
    this.hear();
    return new Promise((resolve, reject) => {
      let wasOpen = false;
      const onOpen = () => {
        wasOpen = true;
        resolve();
      };
      const run = async () => {
        // After giving way to a print it asks for the link again, and gets it when the print is done.
        while (!stop.aborted)
          await listen(scale, { onOpen, onData: this.receiver(scale, stop), stop });
      };
      this.ended = this.ended.then(run).then(resolve, (error) => {
        if (!wasOpen) reject(error);
        else if (!stop.aborted) this.onLost.publish();
      });
    });
  }

  /** Forgets weight and tare. Resolves when the link is free. */
  async closeAlive(): Promise<void> {
    this.live.abort();
    clearTimeout(this.silence);
    this.tartimKg = 0;
    this.bellekKg = 0;
    await this.ended;
  }

  /** Sets the tare, in kilograms. It shows with the next reading. */
  setBellek(kg: number): void {
    this.bellekKg = kg;
  }

  /** What lies on the scale counts as 0 until the scale is emptied. */
  daraAl(): void {
    this.setBellek(this.tartimKg);
    this.publish();
  }

  private receiver({ terazi_model_id }: Scale, stop: AbortSignal): Listener['onData'] {
    const reader = new WeightReader(terazi_model_id);
    let isDue = false;
    const tick = () => {
      isDue = false;
      const weight = reader.take();
      if (stop.aborted || weight === undefined) return;
      this.hear();
      if (weight === this.tartimKg) return;
      this.tartimKg = weight;
      if (weight === 0) this.bellekKg = 0;
      this.publish();
    };
    return (bytes) => {
      reader.append(bytes);
      if (!isDue) setTimeout(tick, TICK);
      isDue = true;
    };
  }

  private hear(): void {
    const setSilent = (isSilent: boolean) => {
      if (isSilent === this.isSilent) return;
      this.isSilent = isSilent;
      this.onSilence.publish(isSilent);
    };
    setSilent(false);
    clearTimeout(this.silence);
    this.silence = setTimeout(setSilent, SILENCE, true);
  }

  private publish(): void {
    this.liveScaleResult.publish({
      tartim: this.tartimKg,
      dara: exact(this.tartimKg - this.bellekKg),
    });
  }
}

export const terazi = new Terazi();
