import {
  barkoddan_stok_getir,
  type ScanResult,
  type StockListRequest,
  type StockListRow,
  stoklari_listele,
  WarehouseMissing,
} from '../../store/stock/stockSearch';
import { dbErrorHandler, showAlert } from '../../ui/dialogs';

/** A page of stocks. A failure is shown to the user and returns undefined. */
export async function listStocks(request: StockListRequest): Promise<StockListRow[] | undefined> {
  try {
    return await stoklari_listele(request);
  } catch (error) {
    console.error(error);
    void showAlert(
      error instanceof WarehouseMissing
        ? 'Stoklar, geçersiz depo kodundan dolayı listenemedi! (Err: 0002)'
        : 'Stoklar listelenirken bir hata oluştu! (Err: 0003)',
    );
    return undefined;
  }
}

/** The stock of a barcode. A database error is shown to the user and returns undefined. */
export async function lookUpBarcode(
  request: Parameters<typeof barkoddan_stok_getir>[0],
): Promise<ScanResult | undefined> {
  try {
    return await barkoddan_stok_getir(request);
  } catch (error) {
    void dbErrorHandler(error);
    return undefined;
  }
}
