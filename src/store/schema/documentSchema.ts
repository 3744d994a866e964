import { O_EVRAK_TIPI as T } from '../../domain/enums';
import { ISSUED_TYPES } from '../../domain/storedKinds';
import { noted } from '../documents/over';
import { EVRAK_AKTARIM_DURUM, OUTCOME, UNSENT } from '../documents/row';
import { type Declaration, type Index, lookup, numbered, unique } from './declaration';

// Data made on the terminal. None of it can be downloaded again.

const documentTables = {
  dbFeature: {
    version: 'VARCHAR(100)',
  },
  doc: {
    _id: 'VARCHAR(100) PRIMARY KEY',
    _value: 'VARCHAR(1000000)',
  },
  doc2: {
    id: 'INTEGER PRIMARY KEY',
    evrakUUID: 'TEXT',
    evrakTipi: 'TEXT',
    evrakSeri1: 'TEXT',
    evrakSira1: 'INTEGER',
    evrakSeri2: 'TEXT',
    evrakSira2: 'INTEGER',
    evrakBelgeNo: 'TEXT',
    evrakBelgeNo2: 'TEXT',
    evrakDetay: 'TEXT',
    evrakTarih: 'DATETIME',
    evrakAktarimDurum: 'INTEGER',
    evrakCariKodu: 'TEXT',
    pavopaySaleId: 'INTEGER',
    pavopaySaleUID: 'VARCHAR(1000000)',
    lckFlg: 'INTEGER NOT NULL DEFAULT 0',
    // An `OUTCOME`.
    reddedildi: 'INTEGER',
    // 1: it has been refused, whatever has come of it since.
    reddedilmisti: 'INTEGER NOT NULL DEFAULT 0',
    // Of those that nobody has answered for: the next one to try has the lowest.
    denemeSirasi: 'INTEGER',
    // 1: printed since an upload took it.
    sonradanYazdirildi: 'INTEGER',
    cariHareket: 'DECIMAL NOT NULL DEFAULT 0',
    // What its customer owed before it.
    oncekiBakiye: 'DECIMAL',
    ...numbered('ozelAlan', 1, 10, 'TEXT'),
  },
  kullanilan_numaralar: {
    tur: 'TEXT NOT NULL',
    seri: 'TEXT NOT NULL',
    sira: 'INTEGER NOT NULL',
    // 1: its document was deleted before it was sent.
    silindi: 'INTEGER NOT NULL DEFAULT 0',
  },
  bitenler: {
    ad: 'TEXT PRIMARY KEY',
    // In milliseconds.
    zaman: 'INTEGER',
  },
  terminal_odemeleri: {
    uuid: 'TEXT PRIMARY KEY',
    evrakTipi: 'TEXT',
    kullanici_adi: 'TEXT',
    icerik: 'TEXT',
    islendi: 'INTEGER NOT NULL DEFAULT 0',
  },
  terminal_bildirimleri: {
    id: 'INTEGER PRIMARY KEY',
    uuid: 'TEXT',
    icerik: 'TEXT',
  },
  pazaryeri_kapanislari: {
    siparis: 'TEXT PRIMARY KEY',
    tur: 'TEXT',
    kullanici_adi: 'TEXT',
    icerik: 'TEXT',
    son_hali: 'TEXT',
  },
  depo_sayim_yedekler: {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT DEFAULT 1',
    evrak_tarih: 'DATETIME',
    sayim_tanim: 'TEXT',
    depo_adi: 'TEXT',
    icerik: 'TEXT',
    // As long as it is in an editor: its type, and the visit of the route that it is made on.
    evrakTipi: 'TEXT',
    ziyaret: 'TEXT',
    // Of a stored document that is being edited.
    evrakUUID: 'TEXT',
    kullanici_adi: 'TEXT',
  },
  // The lines that have changed since their backup was last written whole.
  depo_sayim_yedek_satirlari: {
    id: 'INTEGER PRIMARY KEY',
    yedek_id: 'INTEGER',
    sira: 'INTEGER',
    evrak_tarih: 'DATETIME',
    icerik: 'TEXT',
  },
  etiket_kuyruk_yedek: {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT DEFAULT 1',
    last_update: 'DATETIME',
    icerik: 'TEXT',
    sadece_evrak: 'INT',
  },
} as const;

// None of documents is unique: building a unique index could drop one.
const documentIndexes: readonly Index[] = [
  lookup('IX_EVRAK_SERI_SIRA1', 'doc2', 'evrakSeri1', 'evrakSira1'),
  lookup('IX_EVRAK_SERI_SIRA2', 'doc2', 'evrakSeri2', 'evrakSira2'),
  lookup('IX_EVRAK_DURUM_TARIH', 'doc2', 'evrakAktarimDurum', 'evrakTarih'),
  lookup('IX_EVRAK_CARI_KODU', 'doc2', 'evrakCariKodu'),
  lookup('IX_UUID', 'doc2', 'evrakUUID'),
  // The order of the lists.
  lookup('IX_EVRAK_LISTE', 'doc2', 'evrakTipi', 'evrakAktarimDurum', 'id DESC'),
  lookup('IX_EVRAK_TIPI', 'doc2', 'evrakTipi'),
  lookup('IX_EVRAK_BELGE_NO', 'doc2', 'evrakBelgeNo'),
  unique('IX_KULLANILAN_NUMARA', 'kullanilan_numaralar', 'tur', 'seri', 'sira'),
  lookup('IX_BITEN_ZAMAN', 'bitenler', 'zaman'),
  lookup('IX_SAYIM_YEDEK', 'depo_sayim_yedek_satirlari', 'yedek_id'),
];

/**
 * What unsent documents have done to the balance before their rows remembered it: by their bare total,
 * whatever their currency. Those without a total get both when they are completed.
 */
const rememberBalanceMoves = (schema: string) => `
  UPDATE ${schema}.doc2 SET cariHareket = (
    SELECT ROUND(CASE evrakTipi
      WHEN '${T.TAHSILAT}' THEN -total
      WHEN '${T.TEDIYE}' THEN total
      WHEN '${T.PLANSIZ_MALKABUL}' THEN -invoiced
      WHEN '${T.PLANLI_MALKABUL}' THEN -invoiced
      ELSE invoiced - (
        SELECT TOTAL((value ->> 'meblag') * IFNULL(NULLIF((value ->> 'kur_carpani') + 0, 0), 1))
        FROM json_each(evrakDetay, '$.tahsilat.islem_listesi'))
    END, 8)
    FROM (SELECT total, total * (evrak ->> 'evrak_turu' || '' = '0')
        * IIF((evrak ->> 'normal_iade') + 0 = 0, 1, -1) AS invoiced
      FROM (SELECT IFNULL(CAST(ozelAlan1 AS REAL), 0) AS total,
        IFNULL(evrakDetay -> 'satis', evrakDetay) AS evrak)))
  WHERE ${UNSENT} AND ozelAlan1 IS NOT NULL AND json_valid(evrakDetay) AND evrakTipi IN (
    '${T.SATIS}', '${T.PLANLI_SATIS}', '${T.TAHSILATLI_SATIS}', '${T.TAHSILAT}', '${T.TEDIYE}',
    '${T.PLANSIZ_MALKABUL}', '${T.PLANLI_MALKABUL}')`;

/** Type, series and number of both numbers of a row. The second of a sale with collection is its collection's. */
const numbersOf = (row: string) => [
  [`${row}.evrakTipi`, `${row}.evrakSeri1`, `${row}.evrakSira1`],
  [
    `iif(${row}.evrakTipi = '${T.TAHSILATLI_SATIS}', '${T.TAHSILAT}', ${row}.evrakTipi)`,
    `${row}.evrakSeri2`,
    `${row}.evrakSira2`,
  ],
];

const NOTE_NUMBERS = numbersOf('NEW')
  .map(
    ([tur, seri, sira]) =>
      `INSERT INTO kullanilan_numaralar (tur, seri, sira)
       SELECT ${tur}, ifnull(${seri}, ''), ${sira} WHERE ${tur} <> '' AND ${sira} <> ''
       ON CONFLICT DO UPDATE SET silindi = 0;`,
  )
  .join('');

/** What the server may have stays taken. */
const GIVE_BACK_NUMBERS = numbersOf('OLD')
  .map(
    ([tur, seri, sira]) =>
      `UPDATE kullanilan_numaralar SET silindi = 1
       WHERE OLD.evrakAktarimDurum = ${EVRAK_AKTARIM_DURUM.AKTARILMADI} AND tur = ${tur} AND seri = ifnull(${seri}, '') AND sira = ${sira};`,
  )
  .join('');

/** Only those that this device has given are noted. */
const GIVE_BACK_DOCUMENT_NUMBER = `
  UPDATE kullanilan_numaralar SET silindi = 1
  WHERE OLD.evrakAktarimDurum = ${EVRAK_AKTARIM_DURUM.AKTARILMADI} AND tur = 'belge_no'
    AND OLD.evrakTipi IN (${ISSUED_TYPES.map((tip) => `'${tip}'`).join(', ')})
    AND seri = substr(OLD.evrakBelgeNo, 1, length(OLD.evrakBelgeNo) - 9)
    AND sira = CAST(substr(OLD.evrakBelgeNo, -9) AS INTEGER);`;

const BEARS_NUMBERS = 'evrakSeri1, evrakSira1, evrakSeri2, evrakSira2';

/** So that no number is missed, whoever stores, changes, restores or deletes a document. */
const numberTriggers = {
  evrak_numara_eklendi: `AFTER INSERT ON doc2 BEGIN ${NOTE_NUMBERS} END`,
  evrak_numara_degisti: `AFTER UPDATE OF ${BEARS_NUMBERS} ON doc2
    BEGIN ${GIVE_BACK_NUMBERS} ${NOTE_NUMBERS} END`,
  evrak_belge_no_degisti: `AFTER UPDATE OF evrakBelgeNo ON doc2
    WHEN OLD.evrakBelgeNo <> NEW.evrakBelgeNo BEGIN ${GIVE_BACK_DOCUMENT_NUMBER} END`,
  evrak_numara_silindi: `AFTER DELETE ON doc2
    BEGIN ${GIVE_BACK_NUMBERS} ${GIVE_BACK_DOCUMENT_NUMBER} END`,
};

/** Likewise for what is over. A document that an upload has taken is deleted only once the server has it. */
const overTriggers = {
  evrak_gonderildi: `AFTER UPDATE OF evrakAktarimDurum ON doc2
    WHEN NEW.evrakAktarimDurum = ${EVRAK_AKTARIM_DURUM.AKTARILDI} AND NEW.evrakUUID <> ''
    BEGIN ${noted('NEW.evrakUUID')}; END`,
  gonderilen_evrak_silindi: `AFTER DELETE ON doc2
    WHEN OLD.evrakAktarimDurum = ${EVRAK_AKTARIM_DURUM.BEKLIYOR} AND OLD.evrakUUID <> ''
    BEGIN ${noted('OLD.evrakUUID')}; END`,
  odeme_bitti: `AFTER DELETE ON terminal_odemeleri
    BEGIN ${noted("'terminal_odemeleri:' || OLD.uuid")}; END`,
  kapanis_bitti: `AFTER DELETE ON pazaryeri_kapanislari
    BEGIN ${noted("'pazaryeri_kapanislari:' || OLD.siparis")}; END`,
};

export const docEntities: Declaration = {
  user_version: 211,
  tables: documentTables,
  indexes: documentIndexes,
  triggers: { ...numberTriggers, ...overTriggers },
  upgrades: [
    { below: 205, sql: rememberBalanceMoves },
    // The index of state and date does its work.
    { below: 208, sql: (schema) => `DROP INDEX IF EXISTS ${schema}.IX_EVRAK_DURUM` },
    // Has the trigger note the numbers of all.
    { below: 209, sql: (schema) => `UPDATE ${schema}.doc2 SET evrakSeri1 = evrakSeri1` },
    {
      below: 209,
      // The document numbers that were made of the series, the year and nine digits.
      sql: (schema) =>
        `INSERT OR IGNORE INTO ${schema}.kullanilan_numaralar (tur, seri, sira)
         SELECT 'belge_no', substr(evrakBelgeNo, 1, length(evrakBelgeNo) - 9), substr(evrakBelgeNo, -9)
         FROM ${schema}.doc2 WHERE evrakSeri1 <> '' AND length(evrakBelgeNo) = length(evrakSeri1) + 13
           AND substr(evrakBelgeNo, 1, length(evrakSeri1)) = evrakSeri1
           AND substr(evrakBelgeNo, -13) NOT GLOB '*[^0-9]*'`,
    },
    {
      below: 210,
      // Every number from here on was an unanswered document's place. A 0 stays what it was for all but a few: a
      // backup's unsent documents had it too, and nothing tells them apart.
      sql: (schema) =>
        `UPDATE ${schema}.doc2 SET denemeSirasi = reddedildi, reddedildi = ${OUTCOME.UNANSWERED}
         WHERE reddedildi >= ${OUTCOME.UNANSWERED}`,
    },
    // The hires that wait at the vehicle desk share the numbers of invoices.
    {
      below: 211,
      sql: (schema) =>
        `INSERT OR IGNORE INTO ${schema}.kullanilan_numaralar (tur, seri, sira)
         SELECT 'belge_no', substr(belge_no, 1, length(belge_no) - 9), substr(belge_no, -9)
         FROM (SELECT value ->> 'belge_no' AS belge_no FROM ${schema}.doc, json_each(_value)
           WHERE _id = 'hafiza_firma_siparis_listesi' AND json_valid(_value))
         WHERE length(belge_no) > 13 AND substr(belge_no, -13) NOT GLOB '*[^0-9]*'`,
    },
    // Their series and numbers, and those of the returns there. A hire doesn't tell which of two counters gave its own.
    {
      below: 211,
      sql: (schema) =>
        `INSERT OR IGNORE INTO ${schema}.kullanilan_numaralar (tur, seri, sira)
         SELECT sayac, value ->> 'seri_no', value ->> 'sira_no'
         FROM (SELECT 'hafiza_firma_siparis_listesi' AS liste, 'seri_earsiv' AS sayac
           UNION ALL SELECT 'hafiza_firma_siparis_listesi', 'seri_efatura'
           UNION ALL SELECT 'hafiza_satisplanli_listesi', 'seri_planli_satis')
         JOIN ${schema}.doc ON _id = liste JOIN json_each(iif(json_valid(_value), _value, '[]'))
         WHERE value ->> 'sira_no' <> ''`,
    },
  ],
};
