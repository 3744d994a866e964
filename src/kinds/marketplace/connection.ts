import { PazaryeriSocket } from '../../services/marketplace/socket';
import { isInHistory, type Page } from '../../ui/screen';
import { PAGES } from './pages';

/** The socket is open while a page that needs it is shown, and until the live orders are left. */
export function keepConnected(page: Page): void {
  page.onShow(() => {
    if (!PazaryeriSocket.isOpen) PazaryeriSocket.init();
  });
  page.signal.addEventListener('abort', () => {
    if (!isInHistory(PAGES.start)) PazaryeriSocket.close();
  });
}
