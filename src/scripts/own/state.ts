import { lastChosen } from '../../entry/header/form';
import type { SecilenCari } from '../../entry/header/types';
import { ziyaret } from '../../flow/visit';
import type { PrintJob } from '../../print/job';
import { downloadState } from '../../sync/download/download';
import { terminal_bekleyen_mesajlar } from '../../sync/jobs';
import { mainView } from '../../ui/screen';
import { chooseCounter, chosenCounter } from './counterChoice';
import { enteredCollection, enteredPayment } from './receipts';

const chosen = <Field extends keyof SecilenCari>(field: Field, none: string | number) =>
  lastChosen?.[field] ?? none;

/** Values under the names by which scripts know them: the customer chosen last, and what is printed. */
export const state = {
  glb_print_data: '' as string | PrintJob,
  get glb_veri_indir_status() {
    return downloadState.running ? '1' : '0';
  },
  get terminal_bekleyen_mesajlar() {
    return terminal_bekleyen_mesajlar.map(({ tip, id, metin }) => [tip, id, metin]);
  },
  get glb_rota_islemi_mi() {
    return ziyaret !== undefined;
  },
  get glb_rota_islem_id() {
    return ziyaret?.id ?? 0;
  },
  get glb_cari() {
    return lastChosen ?? {};
  },
  get glb_cari_id() {
    return chosen('cari_id', '');
  },
  get glb_cari_kodu() {
    return chosen('cari_kodu', '');
  },
  get glb_cari_adi() {
    return chosen('cari_adi', '');
  },
  get glb_cari_iskonto_kodu() {
    return chosen('iskonto_kodu', '');
  },
  get glb_cari_fiyat_liste_no() {
    return chosen('fiyat_liste_no', '');
  },
  get glb_cari_odemeplan_no() {
    return chosen('cari_odemeplan_no', 0);
  },
  get glb_cari_bakiye() {
    return chosen('bakiye', 0);
  },
  get glb_cari_risklimiti() {
    return chosen('risklimiti', 0);
  },
  get glb_cari_iskonto_oran() {
    return chosen('cari_iskonto_oran', 0);
  },
  get glb_vergiKimlikNo() {
    return chosen('vergi_numarasi', '');
  },
  get glb_efatura_cari() {
    return chosen('is_efatura', 0);
  },
  get glb_cari_adres_id() {
    return chosen('cari_adres_id', '');
  },
  get glb_cari_adres_no() {
    return chosen('adres_no', 0);
  },
  get glb_cari_adres() {
    return chosen('adres', '');
  },
  /** The counter of the document in the editor, and of what a script stores. */
  get glb_mevcut_evrak_seri() {
    return chosenCounter('seri_kaynak') ?? '';
  },
  set glb_mevcut_evrak_seri(counter) {
    chooseCounter('seri_kaynak', counter);
  },
  /** The same for transfers, which are counted by their type. Their start page is one type's. */
  get glb_depo_sevk_islem_tipi() {
    const onPage = mainView?.router.currentRoute.params.islem_tipi;
    return Number(chosenCounter('islem_tipi') ?? onPage ?? 0);
  },
  set glb_depo_sevk_islem_tipi(islem_tipi) {
    chooseCounter('islem_tipi', islem_tipi);
  },
  /** The receipts that are being entered. */
  get glb_tahsilat() {
    return enteredCollection();
  },
  get glb_tediye() {
    return enteredPayment();
  },
};
