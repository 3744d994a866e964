/*
 * Shows the list of outgoing payments by handing over their kind.
 */
import { documentList } from '../../../flow/list';
import { paymentOut } from '../../../kinds/payments/paymentOut';

export default documentList(paymentOut);
