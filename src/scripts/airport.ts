export { deskRecords } from '../store/airport';
