export { canLaunch as _canLaunch } from '../../platform/intents';
export { _isPavoTerminal, nothingToOpen as _openBrelvanoApp } from '../../services/terminal/device';
export {
  odemeListeGetir,
  pavopayResultToKorvendPayments,
  pavopayResultToKorvendPayments as pavopayResultToPelmorPayments,
} from '../../services/terminal/payments';
export { getAllowedPaymentMediators } from '../../services/terminal/requests';
export { showPavoTahsilat, showPavoTahsilat2, showPavoTahsilat3 } from './cashAndCard';
export * from './scripted';
