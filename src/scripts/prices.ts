export { get_pricelist_priority_array } from '../document/prices';
export { dovizliSatirFiyat } from '../print/pdf/rows';
export * from './own/priceChain';
