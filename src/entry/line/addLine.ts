import { isNumeric, toField } from '../../base/numbers';
import { exact, roundTo } from '../../base/rounding';
import { type BaseDocument, UNLOADED } from '../../document/document';
import { acikMiktar, isOfVariant, isOrdered, isUnpriced } from '../../document/lines';
import { glb_document } from '../../document/open';
import { SIPARISDISI_STOK_KONTROL_TIP, SIPARISMIKTAR_KONTROL_TIP } from '../../document/options';
import { soldAs } from '../../document/sale';
import { texts as documentTexts } from '../../document/texts';
import {
  ISKONTO_NUMBERS,
  type PreparedStock,
  type StokDurumu,
  type StokItem,
  TICARET_TURU,
} from '../../document/types';
import { SATIR_TIP } from '../../domain/enums';

import { userNumber } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import {
  type StockFigures,
  stokBarkodlariGetir,
  stokDepodakiMiktarGetir,
} from '../../store/stock/stockFigures';
import { birimlerGetir, isSameUnit } from '../../store/stock/units';
import { askConfirm, createWarningVibration, dbErrorHandler, showAlert } from '../../ui/dialogs';
import { opensPopup } from '../scan/typedScans';
import { addPopupInView, whenUncovered } from './addPopup';
import { askQuantity } from './askQuantity';
import { birimGetir, type EntryStock, okunanBirim, type SatirAlanlari } from './lineEntry';
import { asksQuantity, SiparisFormu, StokFormu } from './lineForm';
import { createPopup, type LinePopup } from './linePopup';
import { fiyatsiz, type StokFiyat, stokFiyatGetir } from './linePrice';
import { texts } from './texts';
import {
  barkodlariGrupla,
  getRenkBedenVal,
  type RenkBeden,
  renkBedenGetir,
  type SiparisGirdisi,
  type StokListeBilgileri,
  siparisleriGrupla,
} from './variants';

const NOT_ORDERED = 'Siparişten farklı stok eklenemez!';
const ORDER_MET = 'Sipariş karşılandığı için daha fazla stok eklenemez!';
const NO_UNIT = 'Stoka bağlı birim bilgileri bulunmadığı için işleme devam edilemiyor!';

/**
 * Brings a stock into the open document, directly or through the line popup. Resolves when the line was
 * added or refused, or when the popup is shown. `okutma_ani` is the moment of the scan
 * (performance.now()): what was scanned before the popup of another stock was shown waits until
 * that has closed, what is scanned later is refused with a beep and a message.
 */
export async function popupHandler(
  stok: EntryStock,
  okutulan_barkod = '',
  sip_miktar_prompt = false,
  okutma_ani = performance.now(),
): Promise<void> {
  if (!glb_document) return;
  const add = new LineAdd(glb_document, stok, okutulan_barkod, sip_miktar_prompt, okutma_ani);
  await opensPopup(() => add.run());
}

const shown = new Set<string>();

/** Shows a message once, even if several scans in a row cause it. */
function tell(text: string): void {
  if (shown.has(text)) return;
  shown.add(text);
  void showAlert(text).finally(() => shown.delete(text));
}

/** Shows why a stock is refused, with a beep if it was scanned. */
function refuse(text: string): false {
  if (!addPopupInView()) createWarningVibration();
  tell(text);
  return false;
}

/** What a new line takes beside the fields of the popup. */
interface NewLine {
  stok_fiyat: StokFiyat;
  depo: StockFigures;
  renkBeden: RenkBeden;
}

/** As many as a message names. */
const FEW = 5;

/** Why no line of an order takes a stock: it may want that in another unit, or in another colour or size. */
function whatIsWanted(ordered: readonly StokItem[], offered: readonly StokItem[]): string {
  const open = ordered.filter((line) => acikMiktar(line) > 0);
  const named = (text: Text, lines: readonly StokItem[], nameOf: (line: StokItem) => string) => {
    const names = [...new Set(lines.flatMap((line) => nameOf(line) || []))];
    const few = names.length > FEW ? [...names.slice(0, FEW), '…'] : names;
    return [ceviriGetir(text), few.join(', ')].filter(Boolean).join(': ');
  };
  const inOtherUnit = open.filter((line) => offered.includes(line) && line.birimadi);
  if (inOtherUnit.length > 0)
    return named(texts.orderedInOtherUnit, inOtherUnit, ({ birimadi }) => birimadi);
  const others = open.filter((line) => !offered.includes(line));
  return others.length > 0
    ? named(texts.orderedInOtherVariant, others, getRenkBedenVal)
    : ORDER_MET;
}

/** The state of adding one stock to a document. */
class LineAdd {
  constructor(
    private readonly document: BaseDocument,
    private readonly stok: EntryStock,
    private readonly okutulan_barkod: string,
    private readonly sip_miktar_prompt: boolean,
    private readonly okutma_ani: number,
  ) {}

  async run(): Promise<void> {
    try {
      await this.chooseWay();
    } catch (error) {
      createWarningVibration();
      void dbErrorHandler(error);
    }
  }

  private async chooseWay(): Promise<void> {
    const { options, stok_listesi, rules } = this.document;
    const { is_siparis, siparismiktar_kontrol_tip, sifir_fiyat_girebilir } = options;
    const ordered = stok_listesi.filter(
      (line) =>
        is_siparis &&
        line.stok_kodu === this.stok.stok_kodu &&
        isOrdered(line) &&
        (!rules.skipsFilledOrderLines || acikMiktar(line) > 0),
    );
    if (ordered.length === 0) {
      if (this.refusesOthers()) refuse(NOT_ORDERED);
      else await this.siparisDisiStokGetir();
      return;
    }

    const { renk_kodu, beden_kodu } = this.stok;
    const onlyOpen = siparismiktar_kontrol_tip === SIPARISMIKTAR_KONTROL_TIP.DURDUR;
    const onlyVariant = this.okutulan_barkod !== '' && Boolean(renk_kodu || beden_kodu);
    // The first is taken unasked. One that is met can wait, and one that must not be given away has to.
    const isLater = (line: StokItem) =>
      4 * Number(Number(line.fiyat) === 0 && !sifir_fiyat_girebilir) +
      2 * Number(acikMiktar(line) === 0) +
      Number(onlyVariant && line.barkod !== this.okutulan_barkod);
    const offered = ordered
      .filter(
        (line) =>
          (!onlyOpen || acikMiktar(line) > 0) &&
          (!onlyVariant || isOfVariant(line, this.stok, this.okutulan_barkod)),
      )
      .sort((a, b) => isLater(a) - isLater(b));
    await this.siparisStokGetir(ordered, offered);
  }

  private refusesOthers(): boolean {
    const { siparisdisi_stok_kontrol_tip } = this.document.options;
    return siparisdisi_stok_kontrol_tip === SIPARISDISI_STOK_KONTROL_TIP.EKLEME;
  }

  private depo(): Promise<StockFigures> {
    return stokDepodakiMiktarGetir(this.stok.stok_kodu ?? '', this.document.evrak.depoid ?? '');
  }

  /** The popup may stand at another unit by now: by the scanned barcode a till would ring up boxes for pieces. */
  private isOfScannedUnit(katsayi: number): boolean {
    const { birim, isOpen } = okunanBirim(this.stok);
    return isOpen || katsayi === (birim?.katsayi ?? 1);
  }

  // A new line

  private async siparisDisiStokGetir(): Promise<void> {
    const { document, stok } = this;
    const [anaBirim] = birimlerGetir(stok);
    const { birim, isOpen } = okunanBirim(stok);
    if (!anaBirim || !birim) {
      refuse(NO_UNIT);
      return;
    }
    const stok_kodu = stok.stok_kodu ?? '';
    if (document.isUnloaded(stok_kodu, stok.bar_kodu)) {
      refuse(UNLOADED);
      return;
    }
    if (isOpen) refuse(ceviriGetir(texts.unitUnknown));
    const [depo, stok_fiyat] = await Promise.all([
      this.depo(),
      stokFiyatGetir(document, stok, birim.adi, this.okutulan_barkod),
    ]);
    if (document !== glb_document) return;

    const { isUnloading, locksQuantities } = document.rules;
    const eldeki = document.availableOf(stok_kodu, depo.miktar);
    // Nobody could correct it afterwards, so it is all that there is, however it was scanned.
    const isAll = isUnloading && (locksQuantities || !asksQuantity());
    // Another colour may have come off already.
    const kalan = exact(eldeki - document.stokListeMiktarGetir(stok_kodu));
    if (isAll && kalan <= 0) {
      refuse(eldeki > 0 ? UNLOADED : ceviriGetir(texts.nothingToUnload));
      return;
    }
    const isUnknown = stok_fiyat.isUnread === true && document.isTraded;
    const isPriced = stok_fiyat.fiyat > 0 || this.mayBeFree(stok_fiyat);
    if (isUnknown) refuse(ceviriGetir(documentTexts.priceUnknown));
    const isDirect = Number(stok.miktar ?? 0) > 0 && isPriced && !isOpen && !isUnknown;
    if (isDirect && !isAll) {
      const alanlar = { miktar: '', birim: birim.adi, fiyat: '', aciklama: '', barkod: '' };
      const renkBeden = renkBedenGetir(stok, stok);
      await this.normal_satir_ekle({ ...alanlar, iade: false }, { stok_fiyat, depo, renkBeden });
      return;
    }

    const barkodlar = await stokBarkodlariGetir(stok.stok_kodu ?? '');
    const bilgiler = barkodlariGrupla(stok, barkodlar, stok.bar_kodu || this.okutulan_barkod);
    // What a vehicle holds is counted in base units.
    const { adi } = isUnloading ? anaBirim : birim;
    const form = new StokFormu(document, stok, stok_fiyat, bilgiler, adi);
    if (isUnloading) form.hepsiniAl(Math.max(kalan, 0));
    else form.miktarYaz(Number(stok.miktar ?? 1));
    const ekle = async () => {
      await form.fiyatHazir();
      const renkBeden = form.girdi ?? renkBedenGetir(stok, stok);
      return this.normal_satir_ekle(form.alanlar(), {
        stok_fiyat: form.stok_fiyat,
        depo,
        renkBeden,
      });
    };
    if (isDirect) await ekle();
    else {
      const lacksPrice = Number(stok.miktar ?? 0) > 0 && !isOpen;
      await this.createPopup({ form, lacksPrice, ...depo, miktar: eldeki, ekle });
    }
  }

  private async normal_satir_ekle(alanlar: SatirAlanlari, line: NewLine): Promise<boolean> {
    const { document, stok } = this;
    if (this.refusesOthers()) return refuse(NOT_ORDERED);
    const { stok_fiyat, depo, renkBeden } = line;
    // Who may give goods away has to say so: that nobody knows their price makes them no gift.
    if (alanlar.fiyat === '' && stok_fiyat.isUnread && document.isTraded)
      return refuse(ceviriGetir(documentTexts.priceUnknown));
    const { pntr, katsayi } = birimGetir(stok, alanlar.birim);
    const miktar = alanlar.miktar || String(stok.miktar ?? '');
    const listeFiyati = exact(stok_fiyat.fiyat * katsayi);
    const fiyat = alanlar.fiyat || String(listeFiyati);
    if (!this.validateFields(miktar, fiyat, this.mayBeFree(stok_fiyat))) return false;
    if (!(await confirmQuantity(miktar))) return false;

    const places = userNumber('ondalik_basamak_fiyat');
    const isListed = roundTo(Number(fiyat), places) === roundTo(listeFiyati, places);
    const isWholesale = Number(document.evrak.ticaret_turu) === TICARET_TURU.TOPTAN;
    const sold = soldAs(stok);
    const back = sold === SATIR_TIP.DEPOZITO ? SATIR_TIP.DEPOZITO_IADE : SATIR_TIP.IADE;
    const hazir: PreparedStock = {
      stok_kodu: stok.stok_kodu ?? '',
      stok_adi: stok.stok_adi ?? '',
      stok_cins_id: stok.stok_cins_id ?? 0,
      tevkifat: stok.tevkifat,
      iskonto_yapilamaz: stok.iskonto_yapilamaz,
      renk_kodu: stok.renk_kodu,
      beden_kodu: stok.beden_kodu,
      ...renkBeden,
      depodaki_miktar: depo.miktar,
      rezerve_miktar: depo.rezerve_miktar,
      vergi_pntr: (isWholesale ? stok.toptan_kdv : stok.perakende_kdv) ?? '',
      tmp_girilen_fiyat: fiyat,
      tmp_birim: alanlar.birim,
      tmp_birim_pntr: pntr,
      tmp_katsayi: katsayi,
      tmp_barkod: alanlar.barkod || (this.isOfScannedUnit(katsayi) && stok.bar_kodu) || '',
      aciklama: alanlar.aciklama,
      fiyat_liste_no: isListed ? stok_fiyat.sira_no : 0,
      doviz_sembol: stok_fiyat.sembol,
      doviz_cinsi: stok_fiyat.doviz_cinsi,
      doviz_kuru: stok_fiyat.doviz_kuru,
      ...Object.fromEntries(ISKONTO_NUMBERS.map((n) => [`tmp_iskonto${n}`, stok_fiyat[`isk${n}`]])),
      satir_tip: alanlar.iade ? back : sold,
    };
    const allowed = await this.stokDurumKontrol({
      stok: hazir,
      depodaki_miktar: depo.miktar,
      // What comes back takes nothing from the warehouse.
      eklenecek_ana_birim_miktar: exact(Number(miktar) * katsayi * (alanlar.iade ? -1 : 1)),
      is_butun_siparisler: false,
    });
    if (!allowed) return false;
    // The line is added at once; its deposit lines may still ask the user.
    const adet = Number(miktar);
    document.satirEkle(hazir, alanlar.iade ? -adet : adet).catch(dbErrorHandler);
    return true;
  }

  // Order lines

  /** The unit of the scanned barcode. The order may call it otherwise than the card here, or not at all. */
  private siparisBirimi(siparisler: StokListeBilgileri<SiparisGirdisi>): string | undefined {
    const units = [...siparisler.keys()];
    const { birim, isOpen } = okunanBirim(this.stok);
    const isIt = ({ satir: { birimadi, birim_id, birim_katsayi } }: SiparisGirdisi) =>
      birim_katsayi === birim?.katsayi && (birim_id === birim.pntr || birimadi === '');
    return (
      units.find((adi) => isSameUnit(adi, this.stok.birim)) ??
      units.find((adi) => !isOpen && siparisler.get(adi)?.every(isIt))
    );
  }

  private async siparisStokGetir(
    ordered: readonly StokItem[],
    offered: readonly StokItem[],
  ): Promise<void> {
    const { stok } = this;
    const siparisler = siparisleriGrupla(offered);
    const birim = stok.birim ? this.siparisBirimi(siparisler) : [...siparisler.keys()][0];
    // A barcode without a unit may be that of a piece, though a box was ordered.
    const isOpen = !stok.birim && okunanBirim(stok).isOpen;
    const girdi = siparisler.get(birim ?? '')?.[0];
    if (birim === undefined || !girdi) {
      refuse(whatIsWanted(ordered, offered));
      return;
    }
    const form = new SiparisFormu(siparisler, birim);
    const miktar = Number(stok.miktar ?? 0);
    const lacksPrice = !isOpen && miktar > 0 && girdi.fiyat === 0 && !this.mayBeFree();
    if (isOpen) refuse(ceviriGetir(texts.unitUnknown));
    else if (miktar > 0) {
      if (this.sip_miktar_prompt) return void (await this.sip_satir_ekle2(girdi.satir));
      if (!lacksPrice || !this.document.takesPrice(girdi.satir))
        return void (await this.sip_satir_ekle(girdi.satir, String(stok.miktar)));
      form.miktarYaz(miktar);
    }

    const { depodaki_miktar, rezerve_miktar = 0 } = girdi.satir;
    await this.createPopup({
      form,
      lacksPrice,
      miktar: depodaki_miktar,
      rezerve_miktar,
      ekle: () => this.siparistenEkle(form),
    });
  }

  /** The popup's values may now match other order lines than it opened with, or none. */
  private async siparistenEkle(form: SiparisFormu): Promise<boolean> {
    const alanlar = form.alanlar();
    const girdi = form.fiyattaki(alanlar.fiyat);
    if (girdi) return this.sip_satir_ekle(girdi.satir, alanlar.miktar, alanlar.fiyat);
    if (this.refusesOthers()) return refuse(NOT_ORDERED);
    return this.normal_satir_ekle(alanlar, {
      stok_fiyat: { ...fiyatsiz(this.stok), ...form.doviz },
      depo: await this.depo(),
      renkBeden: renkBedenGetir(this.stok, form.girdi?.satir ?? {}),
    });
  }

  private async sip_satir_ekle(satir: StokItem, miktar: string, yazilan = ''): Promise<boolean> {
    const fiyat = (isUnpriced(satir) && yazilan) || String(satir.fiyat);
    if (!this.validateFields(miktar, fiyat)) return false;
    return this.karsila(satir, miktar, Number(fiyat));
  }

  /** Asks how many were picked. A quantity below 0 puts some back. */
  private async sip_satir_ekle2(satir: StokItem): Promise<boolean> {
    const miktar = await askQuantity(satir, acikMiktar(satir));
    if (miktar === undefined) return false;

    const picked = this.document.sipMiktarGetir(satir, false);
    if (miktar < -picked) refuse(ceviriGetir(texts.notMoreThanPicked));
    return this.karsila(satir, Math.max(miktar, -picked));
  }

  private async karsila(
    satir: StokItem,
    entered: number | string,
    fiyat = Number(satir.fiyat),
  ): Promise<boolean> {
    const { document, okutulan_barkod } = this;
    if (!(await confirmQuantity(entered))) return false;
    const miktar = Number(entered);
    const allowed = await this.stokDurumKontrol({
      satir,
      depodaki_miktar: satir.depodaki_miktar,
      eklenecek_ana_birim_miktar: exact(miktar * Math.abs(satir.birim_katsayi)),
      is_butun_siparisler: true,
    });
    if (!allowed) return false;
    // The order may have been reloaded meanwhile, without this line.
    if (!document.has(satir)) return refuse(ORDER_MET);
    if (fiyat !== Number(satir.fiyat)) {
      // Of several orders' lines, all that are filled together.
      const alike = document.stok_listesi.filter(document.getPredicateByStok(satir));
      for (const line of alike.filter(isUnpriced)) document.satirFiyatDegistir(line, fiyat);
    }
    document.sipMiktarKarsila(satir, miktar).catch(dbErrorHandler);
    if (okutulan_barkod && this.isOfScannedUnit(Math.abs(satir.birim_katsayi))) {
      document.barkodDegistir(satir, okutulan_barkod);
    }
    return true;
  }

  // Shared by new lines and order lines

  /** What is only moved can't wait for its price to be mended: a vehicle is loaded all the same. */
  private mayBeFree(fiyat?: StokFiyat): boolean {
    const { options, isTraded } = this.document;
    return options.sifir_fiyat_girebilir || (fiyat?.isUnread === true && !isTraded);
  }

  private validateFields(miktar: string, fiyat: string, mayBeFree = this.mayBeFree()): boolean {
    if (!isNumeric(miktar)) return refuse(ceviriGetir(words.quantityNotNumeric));
    if (Number(miktar) <= 0) return refuse(ceviriGetir(words.quantityRequired));
    if (Number(fiyat) === 0 && !mayBeFree) {
      return refuse(ceviriGetir(words.zeroPrice));
    }
    if (Number(fiyat) < 0) return refuse(ceviriGetir(documentTexts.negativePrice));
    return isNumeric(fiyat) || refuse(ceviriGetir(words.priceNotNumeric));
  }

  private async stokDurumKontrol(durum: StokDurumu): Promise<boolean> {
    const { status, message } = await this.document.stokDurumKontrol(durum);
    if (!status) return refuse(message);
    if (message) tell(message);
    return true;
  }

  private async createPopup(line: Omit<LinePopup, 'stok'>): Promise<void> {
    const { document, stok, okutulan_barkod } = this;
    await whenUncovered();
    if (document !== glb_document) return;
    const other = addPopupInView();
    if (!other) {
      await createPopup(document, { ...line, stok });
    } else if (other.since !== undefined && other.since <= this.okutma_ani) {
      other.refuseScan(okutulan_barkod);
    } else {
      // Starts again afterwards: the other popup may have changed what this one would show.
      other.signal.addEventListener('abort', () => void this.run());
    }
  }
}

/** Catches a barcode typed as a quantity, so leading zeros count as digits. */
async function confirmQuantity(miktar: number | string): Promise<boolean> {
  const [whole = ''] = String(miktar).split(/[.,]/);
  if (whole.length <= 6) return true;
  return askConfirm(`'${toField(miktar)}' olan miktar girişini onaylıyor musunuz?`);
}
