import { withBluetooth } from '../../platform/bluetooth';
import { DeviceError } from '../../platform/deviceError';
import { pause } from '../../platform/serial/link';
import { bytesOf } from '../../platform/usbPrinter';

const STARTS = ['\x08\r', '\x1b@'];
const HEADS = ['\x1bc\x00\x02', '\x1bc\x00\x04'];
const PIECE = 128;

/** A printer needs a moment after its start and its head selection, and has a small buffer. */
export function documentPieces(text: string): string[] {
  const pieces: string[] = [];
  let at = 0;
  for (const commands of [STARTS, HEADS]) {
    const command = commands.find((it) => text.startsWith(it, at));
    if (command) pieces.push(command);
    at += command?.length ?? 0;
  }
  for (; at < text.length; at += PIECE) pieces.push(text.slice(at, at + PIECE));
  return pieces;
}

/** Writes the pieces over one connection, `gap` milliseconds apart, and tells of each. One that fails is the last. */
export async function sendPieces(
  address: string,
  pieces: readonly string[],
  gap: number,
  written = (): void => {},
): Promise<void> {
  let isConnected = false;
  try {
    await withBluetooth(address, async (link) => {
      isConnected = true;
      for (const [n, piece] of pieces.entries()) {
        if (n > 0) await pause(gap);
        await link.write(bytesOf(piece));
        written();
      }
    });
  } catch (error) {
    if (!isConnected || !(error instanceof DeviceError)) throw error;
    throw new DeviceError(`ERROR ${error.message}`);
  }
}
