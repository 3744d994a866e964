import { formatTimeString, timeOfDay } from '../../base/dates';
import type { O_EVRAK_TIPI } from '../../domain/enums';
import { generate_evrak_uuid } from '../../domain/evrak';
import { ISSUED_TYPES, type StoredKind } from '../../domain/storedKinds';
import { userText } from '../../domain/user';
import { type Changes, joined } from '../changes';
import { db } from '../databases';
import {
  COLLISION_KEY,
  isDocumentNumberUsed,
  isElectronic,
  moveCounter,
  type Numara,
  nextDocumentNumber,
  nextNumber,
  secondKeys,
  usedDocumentNumber,
} from './counters';
import { isPair, type StorableEvrak, sqlValue } from './row';
import { useOf } from './usedNumbers';

const hasReturnLines = ({ stok_listesi }: StorableEvrak): boolean =>
  stok_listesi?.some(({ miktar }) => miktar < 0) ?? false;

/** The counter that numbers a document; undefined where none does. */
function numberingKey({ series, keyField }: StoredKind, evrak: StorableEvrak) {
  const keys = Object.keys(series);
  if (keyField === 'islem_tipi') return keys[Number(evrak.islem_tipi) - 1];
  const own = keyField && keys.find((key) => key === evrak.seri_kaynak);
  return own || keys[0];
}

/** What the counter proposes by now: a download or another document may have moved it since the start page. */
async function proposedNow(
  key: string,
  { sira_no, evrak_tarihi }: StorableEvrak,
): Promise<StorableEvrak> {
  const next = await nextNumber(key);
  if (!next.seri) return {};
  return {
    seri_no: next.seri.toUpperCase(),
    sira_no: typeof sira_no === 'string' ? String(next.sira) : next.sira,
    ...(isElectronic(key) && { belge_no: await nextDocumentNumber(key, next, evrak_tarihi) }),
  };
}

/** The first return lines of a sale give it a return number; a return invoice has one already. */
export async function returnNumber(kind: StoredKind, evrak: StorableEvrak, own?: Numara) {
  const key = secondKeys.returnLines;
  const isDue = kind.secondNumber === 'returnLines' && hasReturnLines(evrak) && !evrak.iade_seri;
  if (!isDue || numberingKey(kind, evrak) === key) return undefined;
  const { seri, sira } = await nextNumber(key, own);
  return {
    decided: { iade_seri: seri, iade_sira_no: sira },
    used: moveCounter(key, { seri, sira }),
  };
}

/**
 * The document number of an edited electronic document. One that is dated into another year gets a number of
 * that year.
 */
export async function editedDocumentNumber(kind: StoredKind, id: number, evrak: StorableEvrak) {
  const key = numberingKey(kind, evrak);
  if (!key || !isElectronic(key)) return undefined;
  const { seri_no = '', sira_no = '', evrak_tarihi = '', belge_no = '' } = evrak;
  const isMoved = await db.row(
    `SELECT 1 FROM doc2 WHERE id = ?1 AND evrakBelgeNo = ?2 AND ?2 <> ''
       AND substr(evrakTarih, 1, 4) <> substr(?3, 1, 4)`,
    [id, belge_no, evrak_tarihi],
  );
  const decided = isMoved && {
    belge_no: await nextDocumentNumber(key, { seri: seri_no, sira: sira_no }, evrak_tarihi),
  };
  const used = usedDocumentNumber(key, seri_no, decided?.belge_no ?? belge_no);
  return { decided, used };
}

/** Decides what a new document is numbered with, and which counters that moves. */
export async function decideNumbers(kind: StoredKind, filled: StorableEvrak) {
  const key = numberingKey(kind, filled);
  const proposed = key && filled.numara_onerildi ? await proposedNow(key, filled) : {};
  const evrak = { ...filled, ...proposed };
  const decided: StorableEvrak = { ...proposed, uuid: evrak.uuid || generate_evrak_uuid() };
  if (kind.stampsTime) {
    // A payment may have taken it past the minute, or the day, of its completion.
    decided.evrak_saat = formatTimeString(evrak.evrak_saat || timeOfDay(new Date()));
  }
  if (kind.isQrEvrak !== undefined) decided.is_qr_evrak = kind.isQrEvrak;

  const used: Changes[] = [];
  const own = { seri: evrak.seri_no ?? '', sira: evrak.sira_no ?? '' };
  const collides = await isTaken(kind, evrak.seri_no, evrak.sira_no);
  const returns = kind.secondNumber === 'returnLines' && hasReturnLines(evrak);
  if (kind.keyField === 'seri_kaynak') {
    decided.seri_kaynak = collides ? COLLISION_KEY : (key ?? evrak.seri_kaynak);
  }

  if (collides) {
    const free = await nextNumber(COLLISION_KEY);
    decided.seri_no = free.seri;
    decided.sira_no = free.sira;
    if (kind.collisionEmptiesBelgeNo) decided.belge_no = '';
    // Its return lines become a document of their own on the server, under the number behind.
    used.push(
      moveCounter(COLLISION_KEY, returns ? { ...free, sira: Number(free.sira) + 1 } : free),
    );
  } else if (key) {
    used.push(moveCounter(key, own));
  }
  if (key && !(collides && kind.collisionEmptiesBelgeNo)) {
    used.push(usedDocumentNumber(key, own.seri, String(evrak.belge_no ?? '')));
  }
  if (kind.lastNumberKey) {
    const last = sqlValue(evrak.sayim_evrak_no) ?? '';
    used.push({ values: { [kind.lastNumberKey]: last } });
  }

  let second: readonly unknown[] = kind.secondNumber ? [evrak.iade_seri, evrak.iade_sira_no] : [];
  if (isPair(kind)) {
    const next = await nextNumber(secondKeys.collection);
    used.push(moveCounter(secondKeys.collection, next));
    second = [next.seri, next.sira];
    decided.tahsilat = _tahsilatli_satis_evrak_hazirla(
      { ...evrak, ...decided },
      next.seri,
      next.sira,
    );
  }
  const returned = collides ? undefined : await returnNumber(kind, evrak, own);
  if (returned) {
    used.push(returned.used);
    second = Object.values(returned.decided);
    Object.assign(decided, returned.decided);
  }
  return { decided, second, used };
}

/** For a document whose number is another's by now. Undefined where no counter gives it one. */
export async function numberedAnew(kind: StoredKind, evrak: StorableEvrak) {
  const key = numberingKey(kind, evrak);
  const decided = key ? await proposedNow(key, evrak) : {};
  const { seri_no: seri, sira_no: sira = '', belge_no = '' } = decided;
  if (!key || !seri) return undefined;
  const changes = joined([
    moveCounter(key, { seri, sira }),
    usedDocumentNumber(key, seri, belge_no),
  ]);
  return { decided, changes };
}

/** Which number an edit has changed into one that another document has, or had. */
export async function takenNumber(
  kind: StoredKind,
  id: number,
  { seri_no, sira_no, belge_no }: StorableEvrak,
): Promise<'number' | 'documentNumber' | undefined> {
  const row = await db.row<{ isOther: number; hasOther: number }>(
    `SELECT (evrakSeri1, evrakSira1) IS NOT (?2, ?3) AS isOther,
       evrakBelgeNo IS NOT ?4 AND ?4 <> '' AS hasOther
     FROM doc2 WHERE id = ?1`,
    [id, sqlValue(seri_no), sqlValue(sira_no), sqlValue(belge_no)],
  );
  if (row?.isOther && (await isTaken(kind, seri_no, sira_no))) return 'number';
  const isUsed = row?.hasOther && (await evrak_belge_no_kontrol(kind.tip, belge_no ?? ''));
  return isUsed ? 'documentNumber' : undefined;
}

/** The collection that is stored with its sale. */
const _tahsilatli_satis_evrak_hazirla = (
  satis: StorableEvrak,
  seri_no: string,
  sira_no: number | string,
) => ({
  seri_no,
  sira_no,
  belge_no: '',
  evrak_tarihi: satis.evrak_tarihi,
  belge_tarihi: satis.belge_tarihi,
  cari_kodu: satis.cari_kodu,
  cari_adi: satis.cari_adi,
  cari_adres_no: satis.cari_adres_no,
  cari_adres: satis.cari_adres,
  aciklama: satis.aciklama,
  sorumluluk_merkezi: satis.sorumluluk_merkezi,
  proje_alani: satis.proje_alani,
  temsilci_kodu: userText('plasiyer_kodu'),
  islem_listesi: satis.islem_listesi,
  evrak_saat: satis.evrak_saat,
});

/**
 * Whether another document has this series and number, or had them when it was sent. The vehicle desk's are known by
 * the counter that has given them.
 */
export async function isTaken(
  { uniqueAmong, series }: Pick<StoredKind, 'uniqueAmong' | 'series'>,
  seri: unknown,
  sira: unknown,
): Promise<boolean> {
  if (uniqueAmong.length === 0) return false;
  const bearers = [...uniqueAmong, ...Object.keys(series)];
  return (await useOf(bearers, sqlValue(seri), sqlValue(sira))) === 'taken';
}

/** Whether another document of a type has this document number, or had it when it was sent. */
export async function evrak_belge_no_kontrol(
  tip: O_EVRAK_TIPI,
  belge_no: string,
): Promise<boolean> {
  const row = await db.row('SELECT 1 FROM doc2 WHERE evrakBelgeNo = ? AND evrakTipi = ?', [
    belge_no,
    tip,
  ]);
  return (
    row !== undefined || (ISSUED_TYPES.includes(tip) && (await isDocumentNumberUsed(belge_no)))
  );
}
