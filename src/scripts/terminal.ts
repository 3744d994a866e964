export { canLaunch as _canLaunch } from '../platform/intents';
export {
  odemeListeGetir,
  pavopayResultToKorvendPayments,
  pavopayResultToKorvendPayments as pavopayResultToPelmorPayments,
} from '../services/terminal/payments';
export { getAllowedPaymentMediators } from '../services/terminal/requests';
export { showPavoTahsilat, showPavoTahsilat2, showPavoTahsilat3 } from './own/cashAndCard';
export { _isPavoTerminal, nothingToOpen as _openBrelvanoApp } from './own/device';
export * from './own/scripted';
