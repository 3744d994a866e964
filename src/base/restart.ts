import { releasePage } from '../platform/tab';
import { flushStorage } from './storage';

/** Restarts the application once all writes are on the device. */
export async function refreshApp(): Promise<void> {
  await flushStorage();
  releasePage();
  location.reload();
}
