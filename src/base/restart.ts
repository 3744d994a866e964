import { guardPage } from '../platform/tab';
import { flushStorage } from './storage';

/** Starts the application again from its start page, once all that was written is on the device. */
export async function refreshApp(): Promise<void> {
  await flushStorage();
  guardPage(false);
  location.reload();
}
