export { gunlukOzetGoster } from '../templates/reports/dailySummary';
