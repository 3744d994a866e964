/*
 * Checks a fee and turns the hire begun at the desk into a stored, numbered record. islemTamamla
 * reads the line and buyer that earlier steps left in desk, so a badge must have been accepted
 * first. It gathers all that can refuse or be declined before it writes, then stores the hire with
 * its counters, empties the desk and starts the upload.
 */
import { isNumeric } from '../../base/numbers';
import { kdvHesaplama } from '../../document/totals';
import { TICARET_TURU } from '../../document/types';
import { EVRAK_SERI_TIP } from '../../domain/enums';
import { glbPelmorUser } from '../../domain/user';
import { texts as lineTexts } from '../../entry/line/texts';
import { missingSeries } from '../../kinds/sales/eDocuments';
import type { Text } from '../../languages';
import { words } from '../../languages/words';
import { hasPrinter } from '../../print/dispatch';
import { PRINT_KIND } from '../../print/targets';
import { appendDeskRecord } from '../../store/airport';
import { joined } from '../../store/changes';
import {
  nextDocumentNumber,
  nextNumber,
  usedDocumentNumber,
  usedNumber,
} from '../../store/documents/counters';
import { cachedData } from '../../store/referenceCache';
import { arac_islemde_mi } from '../../sync/online/hires';
import { sendDeskRecords } from '../../sync/upload/deskUpload';
import { askConfirm } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { buyerRecord, isEfaturaCari } from './desk.buyer';
import { clearDesk, desk, refuse } from './desk.checks';
import { deskStamp, type Hire } from './desk.records';
import { texts } from './desk.texts';

/** In whichever currency. */
const HIGHEST_FEE = 800;

const CURRENCY_NAMES = { TL: 'TURK LIRASI', USD: 'AMERİKAN DOLARI', EUR: 'EURO' } as const;
export type Currency = keyof typeof CURRENCY_NAMES;

export interface Payment {
  /** As typed. */
  meblag: string;
  odeme_tipi: 'nakit' | 'kredi';
  /** TL until one is chosen. */
  doviz?: Currency;
}

/**
 * Lira needs no table. For another currency a missing row, a rate that is no number and a rate of
 * 0 all become undefined, on which islemTamamla refuses rather than store a useless amount.
 */
export function getDovizKur(doviz: Currency = 'TL'): number | undefined {
  if (doviz === 'TL') return 1;
  return Number(cachedData.DOVIZ.find(({ sembol }) => sembol === doviz)?.carpan) || undefined;
}

/**
 * An empty field counts as 0 and so gets the message that the fee must be above zero. 800 passes,
 * 801 is too high.
 */
export function feeFault(meblag: string): Text | undefined {
  if (meblag !== '' && !isNumeric(meblag)) return texts.feeNotNumeric;
  const fee = Number(meblag);
  if (fee < 0) return texts.feeNegative;
  if (fee > HIGHEST_FEE) return texts.feeTooHigh;
  return fee === 0 ? lineTexts.aboveZero : undefined;
}

/** Numbers and stores the hire that is at the desk. Unless it answers with it, nothing has changed. */
export async function islemTamamla({ meblag, odeme_tipi, doviz }: Payment): Promise<Hire | false> {
  const { glb_firma_siparis: begun, buyer } = desk;
  const line = begun?.stok_listesi[0];
  if (!begun || !line) return refuse(texts.badgeRequired);
  const kur = getDovizKur(doviz);
  if (!kur) return refuse(texts.noRate);
  const key = isEfaturaCari(buyer) ? EVRAK_SERI_TIP.SERI_EFATURA : EVRAK_SERI_TIP.SERI_EARSIV;
  // The number is merely looked up here. It counts as used with the write below, so a refusal or a
  // no in between leaves no gap in the series.
  const next = await nextNumber(key);
  if (!next.seri) return refuse(missingSeries(key));
  // Another desk may have handed it out since it was scanned. Without an answer the hire goes on.
  const hires = await covered(() => arac_islemde_mi(begun.cari_kodu, null));
  // Of the failures, this one alone ends the hire; the others fall through to the question and the
  // write.
  if (hires === 'signedOut') return false;
  if (Array.isArray(hires) && hires.length > 0) return refuse(texts.inUse, words.information);
  const byCard = 'Kredi Kartı ile ödeme almak üzeresiniz. Onaylıyor musunuz ?';
  if (odeme_tipi === 'kredi' && !(await askConfirm(byCard))) return false;

  const fiyat = Number(meblag);
  const stamp = deskStamp();
  const seri = next.seri.toUpperCase();
  // Later entries win: the buyer and the numbers replace the blanks that newHire left, and the
  // priced line replaces the one with fee 0.
  const hire = {
    ...begun,
    ...buyerRecord(buyer),
    seri_no: seri,
    sira_no: String(next.sira).toUpperCase(),
    // Sales take their document numbers from the same sequence.
    belge_no: await nextDocumentNumber(key, { ...next, seri }),
    evrak_tarihi: stamp,
    belge_tarihi: stamp,
    depoid: '1',
    depoadi: 'Ana Depo',
    cari_adres_no: 1,
    aciklama: glbPelmorUser.deviceUuid,
    odeme_tipi,
    stok_listesi: [
      {
        ...line,
        fiyat,
        vergi_tutar: kdvHesaplama(TICARET_TURU.PERAKENDE, fiyat, line.vergi_id),
        ...(doviz && {
          doviz_sembol: doviz,
          doviz_cinsi: CURRENCY_NAMES[doviz],
          doviz_kuru: doviz === 'TL' ? kur : String(kur),
        }),
      },
    ],
    ...(!hasPrinter(PRINT_KIND.IRSALIYE) && { yazdir: true }),
  };
  // Handed to the write along with the hire, so that if storing fails, the counters stay where
  // they were and the same numbers serve the next try.
  const counters = joined([usedNumber(key, next), usedDocumentNumber(key, seri, hire.belge_no)]);
  await covered(() => appendDeskRecord('hires', hire, counters));
  // Reached after a successful write. If that throws, the hire stays at the desk and can be
  // completed again without another scan.
  clearDesk();
  // Not awaited: the hire is already stored, and the receipt need not wait for the network.
  void sendDeskRecords();
  return hire;
}
