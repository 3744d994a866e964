/*
 * Opens a new outgoing payment through the shared start screen.
 */
import { startScreen } from '../../../flow/start';
import { paymentOut } from '../../../kinds/payments/paymentOut';

export default startScreen(paymentOut);
