import { hidePreloader2, isWaiting, showPreloader2 } from './dialogs';

const cover = (): void => showPreloader2('Lütfen Bekleyiniz...');

/** Covers the screen while something runs that must not be started twice. */
export async function covered<T>(work: () => Promise<T>): Promise<T> {
  cover();
  try {
    return await work();
  } finally {
    hidePreloader2();
  }
}

/** Lets the user answer in the middle of it. */
export async function uncovered<T>(question: () => Promise<T>): Promise<T> {
  const wasCovered = isWaiting();
  hidePreloader2();
  try {
    return await question();
  } finally {
    if (wasCovered) cover();
  }
}
