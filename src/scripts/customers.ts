/*
 * Gives scripts the customer functions under the names they call, nearly all passed on from other
 * modules as they are. Only the closing of a visit has steps of its own.
 */
import { ROUTE_PAGE } from '../flow/visit';
import { rotaTamamla as closeVisit } from '../store/customers/route';
import { currentPage, navigate } from '../ui/screen';
import { cardChecks } from './own/cards';

export { getIlIlceMap, vergiDaireleriGetir } from '../domain/places/places';
export { cari_stok_bakiyesi_indir } from '../sync/online/balances';
export { askTaxRegister as vknBilgileriGetir } from '../sync/online/taxNumber';
export { cari_bakiye_getir, cari_stok_bakiyesi_getir } from '../templates/customers/balances';
export { vknSorgula } from '../templates/customers/newCard';
export { cari_ekstre_getir } from '../templates/customers/statement';
export * from './own/ledgers';
export const { validate_cari_hesaplar, validate_cari_hesap_adresleri } = cardChecks;

/** Closes a visit of the route for today. */
export async function rotaTamamla(id: number): Promise<void> {
  await closeVisit(id);
  // Runs after closeVisit has finished, so the route is drawn with the visit closed. A user who
  // has moved on to another page meanwhile is left there.
  if (currentPage() === 'rota') navigate(ROUTE_PAGE, { replace: true });
}
