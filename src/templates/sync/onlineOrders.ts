import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import type { OnlineOrder, OrderSearch } from '../../sync/online/online';
import { hidePreloader, showAlert, showPreloader } from '../../ui/dialogs';

/** Waits for a search behind the waiting dialog. Undefined when it has no orders; the user is told why. */
export async function waitForOrders(
  search: Promise<OrderSearch>,
): Promise<OnlineOrder[] | undefined> {
  showPreloader();
  const result = await search.finally(hidePreloader);
  if (result.outcome === 'found') return result.orders;
  if (result.outcome !== 'signedOut') {
    const title = result.outcome === 'failed' ? ceviriGetir(words.information) : undefined;
    await showAlert(ceviriGetir(result.message), title);
  }
  return undefined;
}
