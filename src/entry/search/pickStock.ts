import { onStockSelectedEvent } from '../../domain/events';
import { oneAtATime } from '../../ui/guard';
import { askRoutePopup } from '../../ui/routePopup';

/**
 * Lets the user choose a stock, a unit and a quantity, and leaves the open document alone. Ends without
 * an answer when the popup is closed without a choice.
 */
export const hariciStokEkle = oneAtATime(async () => {
  const path = '/zpages/popups/document_stokekle_popup';
  return (await askRoutePopup(path, 'document-stokekle', onStockSelectedEvent))?.data;
});
