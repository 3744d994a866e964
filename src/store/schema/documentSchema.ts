import { O_EVRAK_TIPI as T } from '../../domain/enums';
import { type Declaration, type Index, lookup, numbered } from './declaration';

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
    // 1: the server has refused it as it stands, 0: as it was before its last change. 2: it has failed on it.
    reddedildi: 'INTEGER',
    // 1: printed since an upload took it.
    sonradanYazdirildi: 'INTEGER',
    cariHareket: 'DECIMAL NOT NULL DEFAULT 0',
    ...numbered('ozelAlan', 1, 10, 'TEXT'),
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

// None is unique: building a unique index could drop a document.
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
  WHERE evrakAktarimDurum <> 2 AND ozelAlan1 IS NOT NULL AND json_valid(evrakDetay) AND evrakTipi IN (
    '${T.SATIS}', '${T.PLANLI_SATIS}', '${T.TAHSILATLI_SATIS}', '${T.TAHSILAT}', '${T.TEDIYE}',
    '${T.PLANSIZ_MALKABUL}', '${T.PLANLI_MALKABUL}')`;

export const docEntities: Declaration = {
  user_version: 208,
  tables: documentTables,
  indexes: documentIndexes,
  upgrades: [
    { below: 205, sql: rememberBalanceMoves },
    // The index of state and date does its work.
    { below: 208, sql: (schema) => `DROP INDEX IF EXISTS ${schema}.IX_EVRAK_DURUM` },
  ],
};
