/*
 * Opens the start screen for the transfer kind that the page parameter `islem_tipi` selects.
 */
import { startScreen } from '../../flow/start';
import { transferKind } from '../../kinds/warehouse/transfer';
import type { Screen } from '../../ui/screen';

const screen: Screen = (page) => startScreen(transferKind(page.params.islem_tipi))(page);

export default screen;
