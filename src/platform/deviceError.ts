/** A printer or a scale, or the way to it, has failed. The message is the sentence for the user. */
export class DeviceError extends Error {
  override name = 'DeviceError';
}

/** Neither the browser nor a native shell offers this kind of connection. */
export class NoDeviceAccess extends DeviceError {
  constructor(connection: string) {
    super(
      `Bu tarayıcı ${connection} cihazlarına bağlanamıyor. Güncel bir Chrome veya Korvend uygulamasını kullanınız.`,
    );
  }
}

/** A device that is switched off or out of paper may never answer. */
export function inTime<T>(answer: Promise<T>, milliseconds = 20_000): Promise<T> {
  return new Promise((resolve, reject) => {
    const giveUp = () => reject(new DeviceError('Cihaz zamanında yanıt vermedi.'));
    const timer = setTimeout(giveUp, milliseconds);
    answer.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/** What the browser's chooser gave; nothing when the user has closed it. */
export async function chosen<T>(choice: Promise<T>): Promise<T | undefined> {
  try {
    return await choice;
  } catch (error) {
    const name = error instanceof DOMException ? error.name : '';
    if (name === 'NotFoundError') return undefined;
    // The chooser opens only within seconds of a tap.
    if (name === 'SecurityError') throw new DeviceError('Cihazı seçmek için tekrar deneyiniz.');
    throw error;
  }
}

/** For `catch`: gives a failure this sentence, unless it has one for the user already. */
export const failWith =
  (message: string) =>
  (cause: unknown): never => {
    throw cause instanceof DeviceError ? cause : new DeviceError(message, { cause });
  };
