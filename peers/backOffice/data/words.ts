/** The goods of a Turkish food wholesaler, and the names of its customers. */
export interface Product {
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

export interface ProductGroup {
  kod: string;
  ad: string;
  ana: string;
  /** VAT id, see VERGILER. */
  kdv: number;
  urunler: readonly Product[];
}

export const VERGILER = [
  { id: 1, kdv_oran: 0 },
  { id: 2, kdv_oran: 1 },
  { id: 3, kdv_oran: 10 },
  { id: 4, kdv_oran: 20 },
];

export const ANA_GRUPLAR = {
  '01': 'TEMEL GIDA',
  '02': 'KAHVALTILIK',
  '03': 'İÇECEK',
  '04': 'ATIŞTIRMALIK',
  '05': 'TEMİZLİK VE SARF',
} as const;

const p = (
  ad: string,
  koli: number,
  paketler: Product['paketler'],
  more: Partial<Product> = {},
): Product => ({ ad, koli, paketler, ...more });

export const GRUPLAR: readonly ProductGroup[] = [
  {
    kod: '0101',
    ad: 'BAKLİYAT VE PİRİNÇ',
    ana: '01',
    kdv: 2,
    urunler: [
      p('Kırmızı Mercimek', 12, { '1 kg': 52, '2,5 kg': 124 }),
      p('Yeşil Mercimek', 12, { '1 kg': 58, '2,5 kg': 138 }),
      p('Koçbaşı Nohut', 12, { '1 kg': 74, '2,5 kg': 178 }),
      p('Dermason Kuru Fasulye', 12, { '1 kg': 82, '2,5 kg': 196 }),
      p('Barbunya', 12, { '1 kg': 96 }),
      p('Baldo Pirinç', 10, { '1 kg': 78, '5 kg': 372 }),
      p('Osmancık Pirinç', 10, { '1 kg': 66, '5 kg': 318 }),
      p('Pilavlık Bulgur', 12, { '1 kg': 34, '5 kg': 158 }),
      p('Çiğ Köftelik Bulgur', 12, { '1 kg': 36 }),
    ],
  },
  {
    kod: '0102',
    ad: 'UN VE MAKARNA',
    ana: '01',
    kdv: 2,
    urunler: [
      p('Buğday Unu', 10, { '1 kg': 24, '5 kg': 112 }),
      p('Baklavalık Un', 4, { '5 kg': 148 }),
      p('Burgu Makarna', 20, { '500 g': 17.5 }),
      p('Spagetti', 20, { '500 g': 17.5 }),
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
      p('Naturel Sızma Zeytinyağı', 6, { '1 L': 335, '5 L': 1590 }),
      p('Riviera Zeytinyağı', 6, { '1 L': 289 }),
      p('Mısırözü Yağı', 12, { '1 L': 98 }),
      p('Hâlis Tereyağı', 20, { '500 g': 265 }),
    ],
  },
  {
    kod: '0104',
    ad: 'SALÇA VE SOS',
    ana: '01',
    kdv: 2,
    urunler: [
      p('Domates Salçası', 12, { '830 g': 74, '4,5 kg': 365 }),
      p('Tatlı Biber Salçası', 12, { '700 g': 92 }),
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
      p('Toz Şeker', 10, { '1 kg': 39, '5 kg': 189 }),
      p('Küp Şeker', 20, { '750 g': 41 }),
      p('İyotlu Tuz', 18, { '750 g': 12.5 }),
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
      p('Ezine Beyaz Peynir', 5, { Tartım: 340 }, { terazi: '27' }),
      p('Eski Kaşar', 6, { Tartım: 465 }, { terazi: '27' }),
      p('Tulum Peyniri', 4, { Tartım: 410 }, { terazi: '27' }),
      p('Taze Kaşar', 12, { '400 g': 162 }),
      p('Süzme Yoğurt', 6, { '900 g': 98 }),
    ],
  },
  {
    kod: '0202',
    ad: 'ZEYTİN VE ŞARKÜTERİ',
    ana: '02',
    kdv: 2,
    urunler: [
      p('Gemlik Siyah Zeytin', 10, { Tartım: 210 }, { terazi: '28' }),
      p('Kırma Yeşil Zeytin', 10, { Tartım: 165 }, { terazi: '28' }),
      p('Kangal Sucuk', 8, { Tartım: 590 }, { terazi: '27' }),
      p('Dana Salam', 12, { '500 g': 148 }),
    ],
  },
  {
    kod: '0203',
    ad: 'BAL VE REÇEL',
    ana: '02',
    kdv: 2,
    urunler: [
      p('Süzme Çiçek Balı', 12, { '460 g': 178, '850 g': 312 }),
      p('Çam Balı', 12, { '460 g': 164 }),
      p('İncir Reçeli', 12, { '380 g': 72 }),
      p('Gül Reçeli', 12, { '380 g': 81 }),
      p('Tahin Pekmez', 12, { '600 g': 129 }),
    ],
  },
  {
    kod: '0301',
    ad: 'ÇAY VE KAHVE',
    ana: '03',
    kdv: 2,
    urunler: [
      p('Dökme Çay', 15, { '1 kg': 215, '500 g': 112 }),
      p('Demlik Poşet Çay', 12, { "100'lü": 134 }),
      p('Türk Kahvesi', 24, { '100 g': 64, '250 g': 152 }),
      p('Ihlamur', 24, { '40 g': 58 }),
    ],
  },
  {
    kod: '0302',
    ad: 'SU VE MADEN SUYU',
    ana: '03',
    kdv: 3,
    urunler: [
      p('Doğal Kaynak Suyu', 12, { '1,5 L': 11, '0,5 L': 5.5 }),
      p('Doğal Kaynak Suyu Damacana', 1, { '19 L': 95 }, { depozito: 'damacana' }),
      p('Sade Maden Suyu Cam', 24, { '200 ml': 9.75 }, { depozito: 'kasa' }),
      p('Limonlu Maden Suyu Cam', 24, { '200 ml': 11.25 }, { depozito: 'kasa' }),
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
      p('Yayık Ayran', 20, { '200 ml': 10.25 }),
    ],
  },
  {
    kod: '0401',
    ad: 'BİSKÜVİ VE ÇİKOLATA',
    ana: '04',
    kdv: 2,
    urunler: [
      p('Petibör Bisküvi', 18, { '400 g': 37 }),
      p('Fındıklı Gofret', 36, { '35 g': 9.5 }),
      p('Sütlü Çikolata', 30, { '80 g': 44 }),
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
      p('Bulaşık Deterjanı', 12, { '750 ml': 52, '4 L': 198 }),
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
