import type { StorageValues } from '../../base/storage';
import { LCK_FLG } from '../../domain/enums';
import { storedKinds } from '../../domain/storedKinds';
import {
  ASKIDA_FATURA,
  askida_fatura_getir,
  readInvoice,
  suspendedInvoiceAfter,
  writtenInvoice,
} from '../../domain/suspendedInvoice';
import type { Runner } from '../../platform/database';
import { DESK_QUEUES } from '../airport';
import { storeChanges } from '../changes';
import { db } from '../databases';
import { GUNLUK_OZET } from '../documents/dailySummary';
import { isTaken, numberedAnew } from '../documents/numbering';
import { isOverSince, isOwnBackup } from '../documents/over';
import { VOIDED } from '../documents/paymentJournal';
import {
  DOCUMENT,
  type DocumentRow,
  decode,
  EVRAK_AKTARIM_DURUM,
  isPair,
  OUTCOME,
  READABLE_DETAIL,
  UNSENT,
} from '../documents/row';
import { joinedValues, keptValues } from '../import/survivors';

/* What returns with a backup's documents, decided before any of it does. */

const { AKTARILMADI, BEKLIYOR } = EVRAK_AKTARIM_DURUM;
const { CORRECTED, REFUSED, RESTORED } = OUTCOME;

/** The documents that no restore touches: an upload has taken them, or their void was begun. */
export const GOES_ON = `(ifnull(evrakAktarimDurum, ${AKTARILMADI}) <> ${AKTARILMADI} OR lckFlg & ${LCK_FLG.PAVO_CANCEL_SALE_LCK})`;
const OWN = 'SELECT evrakUUID FROM documents.doc2';

const DRAFT_UUID = "iif(json_valid(icerik), icerik ->> 'uuid', NULL)";

/** Those of them that the backup lacks. */
export async function goingOn(backup?: string): Promise<string[]> {
  const rows = await db.rows<{ evrakUUID: string }>(
    `${OWN} WHERE ${GOES_ON}
       ${backup ? `AND evrakUUID NOT IN (SELECT ifnull(evrakUUID, '') FROM ${backup}.doc2)` : ''}`,
  );
  return rows.map(({ evrakUUID }) => evrakUUID);
}

/** Takes out of an opened backup what is over or goes on, and says how the rest stands now. */
export async function leaveOver(tx: Runner, backup: string): Promise<void> {
  const isOver = (uuid: string) =>
    `(${isOverSince(backup, uuid)} OR ${uuid} IN (${OWN} WHERE ${GOES_ON}))`;
  // What is taken out here may still wait.
  await tx.run(`DROP TRIGGER ${backup}.gonderilen_evrak_silindi`);
  await tx.run(
    `DELETE FROM ${backup}.doc2 WHERE evrakUUID <> ''
       AND (evrakUUID IN (${OWN} WHERE ${GOES_ON}) OR ${UNSENT} AND ${isOver('evrakUUID')})`,
  );
  const isKnown = `(${isOwnBackup(backup)} OR evrakUUID IN (${OWN}))`;
  await tx.run(
    `UPDATE ${backup}.doc2 SET evrakAktarimDurum = ${BEKLIYOR}, reddedildi = ${RESTORED}
     WHERE ${UNSENT} AND NOT ${isKnown}`,
  );
  // Else it would be over or go on.
  await tx.run(
    `UPDATE ${backup}.doc2 SET evrakAktarimDurum = ${AKTARILMADI}, reddedildi = ${REFUSED}
     WHERE evrakAktarimDurum = ${BEKLIYOR} AND ${isKnown}`,
  );
  await tx.run(
    `UPDATE ${backup}.doc2 SET reddedildi = ${CORRECTED}
     WHERE reddedildi IS NULL AND evrakUUID IN (${OWN} WHERE reddedildi IS NOT NULL)`,
  );
  // Collected or voided since.
  await tx.run(
    `UPDATE ${backup}.doc2 AS back SET lckFlg = lckFlg
       | ifnull((SELECT lckFlg FROM documents.doc2 WHERE evrakUUID = back.evrakUUID), 0)
       | iif(EXISTS (SELECT 1 FROM documents.terminal_odemeleri WHERE uuid = evrakUUID AND islendi = ${VOIDED}),
           ${LCK_FLG.PAVO_CANCEL_SALE_LCK}, 0)`,
  );
  await tx.run(
    `DELETE FROM ${backup}.depo_sayim_yedekler WHERE ${isOver('evrakUUID')} OR ${isOver(DRAFT_UUID)}`,
  );
  // Another device may have sent it: what is made of it here is no repeat of that.
  await tx.run(
    `UPDATE ${backup}.depo_sayim_yedekler SET icerik = json_set(icerik, '$.uuid', hex(randomblob(8)))
     WHERE NOT ${isOwnBackup(backup)} AND ${DRAFT_UUID} NOT IN (SELECT uuid FROM ${backup}.terminal_odemeleri)`,
  );
  await tx.run(
    `UPDATE ${backup}.doc SET _value =
       (SELECT json_group_array(json_set(value, '$.aktarim_durum', ${BEKLIYOR})) FROM json_each(_value)
        WHERE NOT ${isOverSince(backup, "value ->> 'uuid'")})
     WHERE _id IN (?, ?) AND json_valid(_value)`,
    [DESK_QUEUES.hires, DESK_QUEUES.returns],
  );
}

/** While a document was deleted, another may have got its number: then it gets the next one. Tells of each. */
export async function renumberReturning(backup: string): Promise<string[]> {
  const rows = await db.rows<DocumentRow>(
    `SELECT ${DOCUMENT} FROM ${backup}.doc2
     WHERE evrakAktarimDurum = ${AKTARILMADI} AND json_type(${READABLE_DETAIL}) = 'object' ORDER BY id`,
  );
  const renumbered: string[] = [];
  for (const row of rows) {
    const kind = storedKinds.get(row.evrakTipi);
    const { evrak } = decode(row);
    const { seri_no, sira_no } = evrak;
    if (!kind || !(await isTaken(kind, seri_no, sira_no))) continue;
    // Whatever else has waited here makes room.
    const makesRoom = await db.row(
      `SELECT 1 FROM documents.doc2 WHERE NOT ${GOES_ON} AND evrakTipi IN (SELECT value FROM json_each(?))
         AND (evrakSeri1, evrakSira1) = (SELECT evrakSeri1, evrakSira1 FROM ${backup}.doc2 WHERE id = ?)`,
      [JSON.stringify(kind.uniqueAmong), row.id],
    );
    const next = makesRoom ? undefined : await numberedAnew(kind, evrak);
    if (!next) continue;
    const { changes, decided } = next;
    await storeChanges(changes);
    const path = isPair(kind) ? '$.satis' : '$';
    await db.run(
      `UPDATE ${backup}.doc2 SET evrakSeri1 = ?1, evrakSira1 = ?2, evrakBelgeNo = ifnull(?3, evrakBelgeNo),
         evrakDetay = json_set(evrakDetay, ?4, json_patch(evrakDetay -> ?4, ?5)) WHERE id = ?6`,
      [
        String(decided.seri_no),
        decided.sira_no ?? '',
        decided.belge_no ?? null,
        path,
        JSON.stringify(decided),
        row.id,
      ],
    );
    renumbered.push(`${seri_no} ${sira_no} → ${decided.seri_no} ${decided.sira_no}`);
  }
  return renumbered;
}

/**
 * The values beside a backup's documents: the day's summary and the suspended invoice go and come with the documents
 * that they are about.
 */
export async function restoredValues(backup?: string): Promise<StorageValues> {
  const rows = await db.rows<{ uuid: string; isThere: number }>(
    `SELECT evrakUUID AS uuid, ${backup ? `evrakUUID IN (SELECT evrakUUID FROM ${backup}.doc2)` : 0} AS isThere
     FROM documents.doc2 WHERE NOT ${GOES_ON}`,
  );
  const replaced = new Map(rows.map(({ uuid, isThere }) => [uuid, isThere === 1]));
  const kept = backup ? await keptValues(backup) : {};
  // An older backup, or another user's, doesn't tell.
  const stays = ({ uuid = '' }: { uuid?: string }) =>
    GUNLUK_OZET in kept ? !replaced.has(uuid) : replaced.get(uuid) !== false;
  return { ...joinedValues(kept, stays), ...(await suspended(replaced, kept, backup)) };
}

async function suspended(
  replaced: ReadonlyMap<string, boolean>,
  kept: Readonly<Record<string, string>>,
  backup?: string,
): Promise<StorageValues> {
  const own = askida_fatura_getir();
  if (own && replaced.get(own.uuid ?? '') !== false) {
    // What its customer has bought and paid comes and goes too.
    const moved = async (from: string) =>
      (
        await db.row<{ total: number }>(
          `SELECT total(cariHareket) AS total FROM ${from} AND evrakCariKodu = ?`,
          [own.cari_kodu],
        )
      )?.total ?? 0;
    const comes = backup
      ? await moved(`${backup}.doc2 WHERE evrakAktarimDurum = ${AKTARILMADI}`)
      : 0;
    const change = comes - (await moved(`documents.doc2 WHERE NOT ${GOES_ON}`));
    return change === 0 ? writtenInvoice(own) : suspendedInvoiceAfter([[own.cari_kodu, change]]);
  }
  if (!backup) return writtenInvoice();
  const fatura = readInvoice(kept[ASKIDA_FATURA]);
  // One that this device knows and has no more was collected, unless it comes back now.
  const isOpen = await db.row(
    `SELECT 1 WHERE NOT ${isOwnBackup(backup)}
       OR EXISTS (SELECT 1 FROM ${backup}.doc2 WHERE evrakUUID = ? AND evrakAktarimDurum = ${AKTARILMADI})`,
    [fatura?.uuid ?? ''],
  );
  return { [ASKIDA_FATURA]: isOpen ? (kept[ASKIDA_FATURA] ?? '') : '' };
}
