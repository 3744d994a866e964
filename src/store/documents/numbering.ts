import { padStr } from '../../base/dates';
import type { O_EVRAK_TIPI } from '../../domain/enums';
import { generate_evrak_uuid } from '../../domain/evrak';
import type { StoredKind } from '../../domain/storedKinds';
import { userText } from '../../domain/user';
import { db } from '../databases';
import type { Changes } from './changes';
import { COLLISION_KEY, nextNumber, secondKeys, usedDocumentNumber, usedNumber } from './counters';
import { isPair, marks, type StorableEvrak, sqlValue } from './row';

const hasReturnLines = ({ stok_listesi }: StorableEvrak): boolean =>
  stok_listesi?.some(({ miktar }) => miktar < 0) ?? false;

/** The counter that numbers a document; undefined where none does. */
function numberingKey({ series, keyField }: StoredKind, evrak: StorableEvrak) {
  const keys = Object.keys(series);
  if (keyField === 'islem_tipi') return keys[Number(evrak.islem_tipi) - 1];
  const own = keyField && keys.find((key) => key === evrak.seri_kaynak);
  return own || keys[0];
}

/** Decides what a new document is numbered with, and which counters that moves. */
export async function decideNumbers(kind: StoredKind, evrak: StorableEvrak) {
  const now = new Date();
  const decided: StorableEvrak = { uuid: evrak.uuid || generate_evrak_uuid() };
  if (kind.stampsTime) {
    decided.evrak_saat = `${padStr(now.getHours())}:${padStr(now.getMinutes())}`;
  }
  if (kind.isQrEvrak !== undefined) decided.is_qr_evrak = kind.isQrEvrak;

  const used: Changes[] = [];
  const key = numberingKey(kind, evrak);
  const own = { seri: evrak.seri_no ?? '', sira: evrak.sira_no ?? '' };
  const collides = await isTaken(kind.uniqueAmong, evrak.seri_no, evrak.sira_no);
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
    used.push(usedNumber(COLLISION_KEY, returns ? { ...free, sira: Number(free.sira) + 1 } : free));
  } else if (key) {
    used.push(usedNumber(key, own));
  }
  if (key && !(collides && kind.collisionEmptiesBelgeNo)) {
    used.push(usedDocumentNumber(key, own.seri, String(evrak.belge_no ?? '')));
  }
  if (kind.lastNumberKey) {
    const last = sqlValue(evrak.sayim_evrak_no) ?? '';
    used.push({ values: { [kind.lastNumberKey]: last } });
  }

  let second: readonly unknown[] = kind.secondNumber ? [evrak.iade_seri, evrak.iade_sira_no] : [];
  const secondKey = kind.secondNumber && secondKeys[kind.secondNumber];
  if (secondKey && (isPair(kind) || (returns && !collides && key !== secondKey))) {
    const next = await nextNumber(secondKey);
    used.push(usedNumber(secondKey, next));
    second = [next.seri, next.sira];
    if (isPair(kind)) {
      decided.tahsilat = _tahsilatli_satis_evrak_hazirla(
        { ...evrak, ...decided },
        next.seri,
        next.sira,
      );
    } else {
      decided.iade_seri = next.seri;
      decided.iade_sira_no = next.sira;
    }
  }
  return { decided, second, used };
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

async function isTaken(tips: readonly O_EVRAK_TIPI[], seri: unknown, sira: unknown) {
  if (tips.length === 0) return false;
  const row = await db.row(
    `SELECT 1 FROM doc2 WHERE evrakSeri1 = ? AND evrakSira1 = ? AND evrakTipi IN (${marks(tips)})`,
    [sqlValue(seri), sqlValue(sira), ...tips],
  );
  return row !== undefined;
}

/** Whether a stored document of a type has this series and number. */
export const cakisan_evrak_kontrol = (
  tip: O_EVRAK_TIPI,
  seri: string,
  sira: number | string,
): Promise<boolean> => isTaken([tip], seri, sira);

/** Whether a stored document of a type has this document number. */
export async function evrak_belge_no_kontrol(
  tip: O_EVRAK_TIPI,
  belge_no: string,
): Promise<boolean> {
  const row = await db.row('SELECT 1 FROM doc2 WHERE evrakBelgeNo = ? AND evrakTipi = ?', [
    belge_no,
    tip,
  ]);
  return row !== undefined;
}
