/** The goods of a Turkish food wholesaler, and the names of its customers. */
export interface Product {
  /**
   * The bare product, without brand or pack size: those stand in the MARKA lists and in paketler.
   */
  ad: string;
  /** Pack size to price of the smallest unit. */
  paketler: Readonly<Record<string, number>>;
  /** Smallest units in a case. */
  koli: number;
  /** Sold by weight: labelled by the scale with this barcode prefix. */
  terazi?: '27' | '28';
  /** Comes in colours and sizes. */
  renkli?: true;
  /** Returnable containers that go with it. */
  depozito?: 'kasa' | 'sise' | 'damacana';
}

/**
 * The first two digits of kod repeat ana, as in 0302 under 03. Both are plain strings, so the
 * compiler does not notice an ana that is missing from ANA_GRUPLAR; the sub group would then point
 * to a main group without a row.
 */
export interface ProductGroup {
  kod: string;
  ad: string;
  ana: string;
  /** VAT id, see VERGILER. */
  kdv: number;
  /**
   * Group and VAT belong to all products in the list, so a product with another rate needs a group
   * of its own.
   */
  urunler: readonly Product[];
}

/**
 * Groups name the id and not the rate: kdv 3 means 10 percent. The price lists in wholesaler.ts
 * repeat these rates in an array with the id as its index, so a change here has to be made there
 * too.
 */
export const VERGILER = [
  { id: 1, kdv_oran: 0 },
  { id: 2, kdv_oran: 1 },
  { id: 3, kdv_oran: 10 },
  { id: 4, kdv_oran: 20 },
];

/**
 * The zero in front keeps the order of the keys. JavaScript moves keys such as 1 or 10 to the
 * front in rising order, but leaves 01 where it was written, and the ids of the main groups follow
 * that order.
 */
export const ANA_GRUPLAR = {
  '01': 'TEMEL GIDA',
  '02': 'KAHVALTILIK',
  '03': 'İÇECEK',
  '04': 'ATIŞTIRMALIK',
  '05': 'TEMİZLİK VE SARF',
} as const;

/**
 * Keeps the lines of the catalogue short. The number in a case comes before the packs, and what
 * only some products have goes into more, which is spread last: Su Damacana is 1 in a case and
 * adds its deposit that way.
 */
const p = (
  ad: string,
  koli: number,
  paketler: Product['paketler'],
  more: Partial<Product> = {},
): Product => ({ ad, koli, paketler, ...more });

/**
 * The catalogue behind all articles. The order counts, because sub groups and departments get
 * their ids from it: a group put in the middle moves the ids of those after it, one at the end
 * moves none. The case size is given once for a product and holds for all its packs, so rice has
 * 10 in a case both at 1 kg and at 5 kg. Goods from the scale have the single pack Tartım, with
 * the price of one unit of weight.
 */
export const GRUPLAR: readonly ProductGroup[] = [
  {
    kod: '0101',
    ad: 'BAKLİYAT VE PİRİNÇ',
    ana: '01',
    kdv: 2,
    urunler: [
      p('Mercimek Kırmızı', 12, { '1 kg': 52, '2,5 kg': 124 }),
      p('Mercimek Yeşil', 12, { '1 kg': 58, '2,5 kg': 138 }),
      p('Nohut Koçbaşı', 12, { '1 kg': 74, '2,5 kg': 178 }),
      p('Fasulye Dermason', 12, { '1 kg': 82, '2,5 kg': 196 }),
      p('Barbunya', 12, { '1 kg': 96 }),
      p('Pirinç Baldo', 10, { '1 kg': 78, '5 kg': 372 }),
      p('Pirinç Osmancık', 10, { '1 kg': 66, '5 kg': 318 }),
      p('Bulgur Pilavlık', 12, { '1 kg': 34, '5 kg': 158 }),
      p('Bulgur Çiğ Köftelik', 12, { '1 kg': 36 }),
    ],
  },
  {
    kod: '0102',
    ad: 'UN VE MAKARNA',
    ana: '01',
    kdv: 2,
    urunler: [
      p('Un Buğday', 10, { '1 kg': 24, '5 kg': 112 }),
      p('Un Baklavalık', 4, { '5 kg': 148 }),
      p('Makarna Burgu', 20, { '500 g': 17.5 }),
      p('Makarna Spagetti', 20, { '500 g': 17.5 }),
      p('Arpa Şehriye', 20, { '500 g': 18.25 }),
      p('İrmik', 20, { '500 g': 19 }),
      p('Mısır Nişastası', 24, { '200 g': 16.75 }),
    ],
  },
  {
    kod: '0103',
    ad: 'YAĞ',
    ana: '01',
    kdv: 2,
    urunler: [
      p('Ayçiçek Yağı', 12, { '1 L': 79, '5 L': 379 }),
      p('Zeytinyağı Naturel Sızma', 6, { '1 L': 335, '5 L': 1590 }),
      p('Zeytinyağı Riviera', 6, { '1 L': 289 }),
      p('Mısırözü Yağı', 12, { '1 L': 98 }),
      p('Tereyağı Hâlis', 20, { '500 g': 265 }),
    ],
  },
  {
    kod: '0104',
    ad: 'SALÇA VE SOS',
    ana: '01',
    kdv: 2,
    urunler: [
      p('Salça Domates', 12, { '830 g': 74, '4,5 kg': 365 }),
      p('Salça Tatlı Biber', 12, { '700 g': 92 }),
      p('Acılı Ezme', 12, { '350 g': 61 }),
      p('Nar Ekşili Sos', 12, { '700 ml': 48 }),
      p('Üzüm Sirkesi', 12, { '500 ml': 26 }),
    ],
  },
  {
    kod: '0105',
    ad: 'ŞEKER, TUZ VE BAHARAT',
    ana: '01',
    kdv: 2,
    urunler: [
      p('Şeker Toz', 10, { '1 kg': 39, '5 kg': 189 }),
      p('Şeker Küp', 20, { '750 g': 41 }),
      p('Tuz İyotlu', 18, { '750 g': 12.5 }),
      p('Öğütülmüş Karabiber', 24, { '50 g': 38 }),
      p('Maraş Pul Biber', 24, { '80 g': 42.5 }),
      p('Kekik', 24, { '40 g': 21 }),
    ],
  },
  {
    kod: '0201',
    ad: 'PEYNİR',
    ana: '02',
    kdv: 2,
    urunler: [
      p('Peynir Ezine Beyaz', 5, { Tartım: 340 }, { terazi: '27' }),
      p('Kaşar Eski', 6, { Tartım: 465 }, { terazi: '27' }),
      p('Peynir Tulum', 4, { Tartım: 410 }, { terazi: '27' }),
      p('Kaşar Taze', 12, { '400 g': 162 }),
      p('Yoğurt Süzme', 6, { '900 g': 98 }),
    ],
  },
  {
    kod: '0202',
    ad: 'ZEYTİN VE ŞARKÜTERİ',
    ana: '02',
    kdv: 2,
    urunler: [
      p('Zeytin Gemlik Siyah', 10, { Tartım: 210 }, { terazi: '28' }),
      p('Zeytin Kırma Yeşil', 10, { Tartım: 165 }, { terazi: '28' }),
      p('Sucuk Kangal', 8, { Tartım: 590 }, { terazi: '27' }),
      p('Dana Salam', 12, { '500 g': 148 }),
    ],
  },
  {
    kod: '0203',
    ad: 'BAL VE REÇEL',
    ana: '02',
    kdv: 2,
    urunler: [
      p('Bal Süzme Çiçek', 12, { '460 g': 178, '850 g': 312 }),
      p('Bal Çam', 12, { '460 g': 164 }),
      p('Reçel İncir', 12, { '380 g': 72 }),
      p('Reçel Gül', 12, { '380 g': 81 }),
      p('Tahin Pekmez', 12, { '600 g': 129 }),
    ],
  },
  {
    kod: '0301',
    ad: 'ÇAY VE KAHVE',
    ana: '03',
    kdv: 2,
    urunler: [
      p('Çay Dökme', 15, { '1 kg': 215, '500 g': 112 }),
      p('Çay Demlik Poşet', 12, { "100'lü": 134 }),
      p('Kahve Türk', 24, { '100 g': 64, '250 g': 152 }),
      p('Ihlamur', 24, { '40 g': 58 }),
    ],
  },
  {
    kod: '0302',
    ad: 'SU VE MADEN SUYU',
    ana: '03',
    kdv: 3,
    urunler: [
      p('Su Doğal Kaynak', 12, { '1,5 L': 11, '0,5 L': 5.5 }),
      p('Su Damacana', 1, { '19 L': 95 }, { depozito: 'damacana' }),
      p('Maden Suyu Sade Cam', 24, { '200 ml': 9.75 }, { depozito: 'kasa' }),
      p('Maden Suyu Limonlu Cam', 24, { '200 ml': 11.25 }, { depozito: 'kasa' }),
    ],
  },
  {
    kod: '0303',
    ad: 'MEYVE SUYU VE GAZOZ',
    ana: '03',
    kdv: 3,
    urunler: [
      p('Vişne Nektarı', 12, { '1 L': 42, '200 ml': 11.5 }),
      p('Şeftali Nektarı', 12, { '1 L': 42 }),
      p('Gazoz Cam Şişe', 24, { '250 ml': 16.5 }, { depozito: 'sise' }),
      p('Acılı Şalgam Suyu', 12, { '1 L': 47 }),
      p('Ayran Yayık', 20, { '200 ml': 10.25 }),
    ],
  },
  {
    kod: '0401',
    ad: 'BİSKÜVİ VE ÇİKOLATA',
    ana: '04',
    kdv: 2,
    urunler: [
      p('Bisküvi Petibör', 18, { '400 g': 37 }),
      p('Fındıklı Gofret', 36, { '35 g': 9.5 }),
      p('Çikolata Sütlü', 30, { '80 g': 44 }),
      p('Antep Fıstıklı Lokum', 12, { '350 g': 158 }),
      p('Kakaolu Helva', 12, { '400 g': 116 }),
    ],
  },
  {
    kod: '0402',
    ad: 'KURUYEMİŞ',
    ana: '04',
    kdv: 2,
    urunler: [
      p('Kavrulmuş Fındık', 12, { '150 g': 96 }),
      p('Sarı Leblebi', 12, { '250 g': 54 }),
      p('Ayçekirdeği', 24, { '180 g': 29 }),
      p('Kuru Kayısı', 12, { '500 g': 174 }),
      p('İç Ceviz', 12, { '150 g': 108 }),
    ],
  },
  {
    kod: '0501',
    ad: 'TEMİZLİK',
    ana: '05',
    kdv: 4,
    urunler: [
      p('Deterjan Bulaşık', 12, { '750 ml': 52, '4 L': 198 }),
      p('Çamaşır Suyu', 6, { '2,5 L': 64 }),
      p('Arap Sabunu', 12, { '1 L': 71 }),
      p('Kâğıt Havlu', 4, { "6'lı": 138 }),
      p('Tuvalet Kâğıdı', 3, { "24'lü": 269 }),
    ],
  },
  {
    kod: '0502',
    ad: 'AMBALAJ VE İŞ GİYSİSİ',
    ana: '05',
    kdv: 4,
    urunler: [
      p('Streç Film', 6, { '300 m': 118 }),
      p('Çöp Poşeti Jumbo', 30, { "10'lu": 34 }),
      p('Nitril Eldiven', 10, { "100'lü": 129 }, { renkli: true }),
      p('Aşçı Önlüğü', 10, { Adet: 245 }, { renkli: true }),
    ],
  },
];

/** Brand names are made of both lists, so that a big catalogue has hundreds of them. */
export const MARKA_BASI = [
  'Gümüş',
  'İnce',
  'Şirin',
  'Çam',
  'Özge',
  'Ulu',
  'Yeşil',
  'Kâhya',
  'Altın',
  'Güneş',
  'Doğan',
  'Yörük',
  'Bağ',
  'Kızıl',
  'Esen',
  'Tuğra',
  'Sarı',
  'Mavi',
  'Ege',
  'Ilgın',
];
/**
 * Endings in lower case, fit to follow a first part without a space, as in Gümüşdere. 20
 * beginnings and 14 endings allow 280 pairs.
 */
export const MARKA_SONU = [
  'dere',
  'ova',
  'pınar',
  'tepe',
  'harman',
  'köy',
  'bahçe',
  'değirmen',
  'yayla',
  'çiftlik',
  'dağ',
  'ırmak',
  'kaya',
  'bağı',
];
/**
 * The space at the end belongs to the word, so that text can follow without a separator. A new
 * entry needs it too.
 */
export const MARKA_SERISI = ['', 'Gurme ', 'Klasik ', 'Ekstra ', 'Organik '];

export const ADLAR = [
  'Ahmet',
  'Ayşe',
  'Çağlar',
  'Şükrü',
  'İpek',
  'Gülşen',
  'Kâmil',
  'Özlem',
  'Ümit',
  'Işıl',
  'Hüseyin',
  'Doğukan',
  'Zeynep',
  'Yiğit',
  'Fatma',
  'Cemâl',
  'Nurgül',
  'Barış',
  'Sıla',
];
/**
 * Stands for the lone S of the patterns below, not for the S that begins words such as Süpermarket
 * or Şarküteri. 19 first names and 23 surnames allow 437 different pairs. Both counts are prime,
 * so stepping through the two lists together repeats a pair only after all 437; adding a name to
 * one of them can shorten that.
 */
export const SOYADLAR = [
  'Yılmaz',
  'Kaya',
  'Demirtaş',
  'Çelik',
  'Şahin',
  'Öztürk',
  'Güneş',
  'Işık',
  'Aydoğan',
  'Kılıç',
  'Üstün',
  'Yıldırım',
  'Bağcı',
  'Taşçı',
  'Akkuş',
  'İnan',
  'Eroğlu',
  'Korkmaz',
  'Gürbüz',
  'Sağlam',
  'Karagöz',
  'Tunç',
  'Balcı',
];
/** A is the first name, S the surname; companies pay corporate tax and mostly take e-invoices. */
export const MUSTERI_TURLERI: readonly { ad: string; sirket: boolean }[] = [
  { ad: 'S Market', sirket: false },
  { ad: 'A Bakkaliyesi', sirket: false },
  { ad: 'Öz S Gıda San. ve Tic. Ltd. Şti.', sirket: true },
  { ad: 'A Usta Lokantası', sirket: false },
  { ad: 'S Kardeşler Süpermarket A.Ş.', sirket: true },
  { ad: 'Kafe A', sirket: false },
  { ad: 'S Şarküteri', sirket: false },
  { ad: 'S Turizm Otelcilik A.Ş.', sirket: true },
  { ad: 'A S Büfe', sirket: false },
  { ad: 'S Unlu Mamuller Ltd. Şti.', sirket: true },
  { ad: 'Çınaraltı A Çay Bahçesi', sirket: false },
];

export const ILCELER: readonly { ad: string; konum: readonly [number, number]; cadde: string }[] = [
  { ad: 'KADIKÖY', konum: [40.991, 29.027], cadde: 'Söğütlüçeşme Cad.' },
  { ad: 'ÜSKÜDAR', konum: [41.023, 29.015], cadde: 'Hâkimiyeti Milliye Cad.' },
  { ad: 'ATAŞEHİR', konum: [40.984, 29.106], cadde: 'Çamlık Sok.' },
  { ad: 'ÜMRANİYE', konum: [41.026, 29.098], cadde: 'Alemdağ Cad.' },
  { ad: 'MALTEPE', konum: [40.935, 29.131], cadde: 'Bağdat Cad.' },
  { ad: 'KARTAL', konum: [40.888, 29.189], cadde: 'Ankara Cad.' },
  { ad: 'BEŞİKTAŞ', konum: [41.043, 29.005], cadde: 'Şair Nedim Cad.' },
  { ad: 'ŞİŞLİ', konum: [41.06, 28.987], cadde: 'Halâskârgazi Cad.' },
  { ad: 'FATİH', konum: [41.018, 28.949], cadde: 'Fevzipaşa Cad.' },
  { ad: 'BAKIRKÖY', konum: [40.981, 28.872], cadde: 'İncirli Cad.' },
];
