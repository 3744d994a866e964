import { inTime } from '../deviceError';
import { type LinkEvents, linkLost, pause, type SerialLink } from './link';

/** Milliseconds. A port that is closed right after its writer loses the last bytes. */
const LAST_BYTES = 200;

/** Opens a port of the browser. Bluetooth ignores the speed. */
export async function openPort(
  port: SerialPort,
  { onData, onLost }: LinkEvents,
): Promise<SerialLink> {
  const opening = port.open({ baudRate: 9600 });
  await inTime(opening).catch((error) => {
    // A port that opens after all would refuse the next attempt.
    opening.then(() => port.close()).catch(() => {});
    throw error;
  });
  const reader = port.readable?.getReader();
  const writer = port.writable?.getWriter();
  if (!reader || !writer) {
    await port.close();
    throw linkLost();
  }
  let isClosing = false;

  // Only a pending read notices that the device has gone.
  const reading = (async () => {
    try {
      for (let read = await reader.read(); !read.done; read = await reader.read()) {
        onData(read.value);
      }
    } catch (error) {
      console.error(error);
    }
    reader.releaseLock();
    if (!isClosing) onLost();
  })();

  return {
    write: (bytes) => writer.write(bytes),
    async close() {
      try {
        await inTime(writer.close(), 5000);
        await pause(LAST_BYTES);
      } catch {
        onLost();
        await inTime(writer.abort(), 1000).catch(() => {});
      }
      isClosing = true;
      writer.releaseLock();
      await reader.cancel().catch(() => {});
      await reading;
      await inTime(port.close(), 5000).catch(console.error);
    },
  };
}
