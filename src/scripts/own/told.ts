import type { SendOptions } from '../../templates/printers/sending';

export type Callback = (() => void) | null;

/** Tells the callback that fits; one for a delivered print takes the place of the message. */
export async function told(
  print: (options: SendOptions) => Promise<boolean>,
  successfn?: Callback,
  failurefn?: Callback,
): Promise<boolean> {
  let later: Promise<boolean> | undefined;
  const goesOn = (delivered: Promise<boolean>) => {
    later = delivered;
  };
  const isKnown = await print({ quiet: Boolean(successfn), goesOn });
  const isDelivered = later ? await later : isKnown;
  const callback = isDelivered ? successfn : failurefn;
  // Scripts also write false for none.
  if (callback) callback();
  return isDelivered;
}
