import type { Popup } from 'framework7/types';
import type { Subscriber } from '../../base/channel';
import { onStockSelectedEvent, type SelectedStock } from '../../domain/events';
import { oneAtATime } from '../../ui/guard';
import { mainView, myApp, navigate } from '../../ui/screen';

/** Page name of the popup in which a stock is picked. */
const PICKER = 'document-stokekle';

/**
 * Lets the user choose a stock, a unit and a quantity, and leaves the open document alone. Ends without
 * an answer when the popup is closed without a choice.
 */
export const hariciStokEkle = oneAtATime(() => {
  // A page that is leaving opens no popup.
  if (!mainView.router.allowPageChange) return undefined;
  return new Promise<SelectedStock | undefined>((resolve) => {
    const end = (stock?: SelectedStock) => {
      onStockSelectedEvent.unsubscribe(onSelected);
      myApp.off('popupClosed', onClosed);
      resolve(stock);
    };
    const onSelected: Subscriber<{ data: SelectedStock }> = ({ data }) => end(data);
    const onClosed = ({ el }: Popup.Popup) => {
      if (el.dataset.name === PICKER) end();
    };
    onStockSelectedEvent.subscribe(onSelected);
    myApp.on('popupClosed', onClosed);
    navigate('/zpages/popups/document_stokekle_popup');
  });
});
