export { _isPavoTerminal } from '../../services/terminal/device';
export {
  odemeListeGetir,
  pavopayResultToKorvendPayments,
  pavopayResultToKorvendPayments as pavopayResultToPelmorPayments,
} from '../../services/terminal/payments';
export { getAllowedPaymentMediators } from '../../services/terminal/requests';
export { showPavoTahsilat4 } from './amountDialog';
export { getCustomerInfo } from './buyerForm';
export { showPavoTahsilat, showPavoTahsilat2, showPavoTahsilat3 } from './cashAndCard';
export * from './scripted';
