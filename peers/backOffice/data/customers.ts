/*
 * Makes up the accounts of the books and their addresses from a running number and a source of
 * repeatable chance. The number alone settles the account code, the kind of account and the
 * district, while the rest is drawn, so one seed yields the same accounts again. Both builders
 * call cariKodu, and that code is what ties an address to its account. Each drawn value has a
 * table number of its own, so adding one under an unused number leaves the others as they were.
 */
import { at, type Chance, kimlikNo, round, vergiNo } from './numbers';
import type { Row } from './rows';
import { ADLAR, ILCELER, MUSTERI_TURLERI, SOYADLAR } from './words';

/** Every twentieth account is a supplier. */
export function isSupplier(no: number): boolean {
  return no % 20 === 19;
}

/**
 * Counts from zero but writes from one: no 0 gives 120.01.00001, and no 19, a supplier, gives
 * 320.01.00020.
 */
export function cariKodu(no: number): string {
  return `${isSupplier(no) ? '320' : '120'}.01.${String(no + 1).padStart(5, '0')}`;
}

/**
 * Suppliers count as companies whatever their tur says, and that one flag picks the tax number,
 * iskonto_kodu and is_efatura together.
 */
export function createCustomer(no: number, chance: Chance): Row<'CARI_HESAPLAR'> & { id: number } {
  const draw = (table: number) => chance(table, no);
  const tur = at(MUSTERI_TURLERI, no);
  const supplier = isSupplier(no);
  const company = supplier || tur.sirket;
  const surname = at(SOYADLAR, draw(20) * SOYADLAR.length);
  // The patterns replace a letter that stands alone between blanks or at an end, so the A of
  // "A.Ş." stays because a dot follows it.
  const name = (supplier ? 'S Gıda Üretim ve Pazarlama A.Ş.' : tur.ad)
    .replace(/(?<=^| )A(?= |$)/, at(ADLAR, draw(21) * ADLAR.length))
    .replace(/(?<=^| )S(?= |$)/, surname);
  // Limits go in steps of 10,000 up to 200,000: a draw of 0.33 gives 7 steps, 70,000. The balance
  // below may pass the limit by a tenth and 500, so some accounts are over it.
  const limit = supplier || draw(22) < 0.15 ? 0 : Math.ceil(draw(23) * 20) * 10_000;
  return {
    id: no + 1,
    cari_kodu: cariKodu(no),
    cari_adi: name,
    vergi_dairesi: at(ILCELER, no).ad,
    vergi_numarasi: company ? vergiNo(no + 1) : kimlikNo(no + 1),
    plasiyer_kodu: draw(24) < 0.8 ? 'P01' : 'P02',
    iskonto_kodu: company ? 'B' : 'A',
    iskd: 0,
    fiyat_liste_no: at([1, 1, 3, 2], draw(25) * 4),
    bakiye: round((supplier ? -60_000 : 1.1 * limit + 500) * draw(26)),
    risklimiti: limit,
    doviz_id: 1,
    cari_cari_kilitli_flg: String(draw(27) < 0.04),
    is_update: 0,
    cari_baglanti_tipi: supplier ? 1 : 0,
    cari_odemeplan_no: 0,
    is_efatura: company ? 1 : 0,
    firma_no: 1,
    eposta: `m${no + 1}@ornek.example`,
    cari_iskonto_oran: draw(28) < 0.2 ? 5 : 0,
    is_acikhesap: draw(29) < 0.1 ? 0 : 1,
    cari_iskonto_oran1: draw(30) < 0.15 ? 3 : 0,
    ...Object.fromEntries([2, 3, 4, 5, 6, 7].map((n) => [`cari_iskonto_oran${n}`, 0])),
  };
}

/**
 * Every fifth account has a second address. With no * 2 + adres_no the ids never meet: account 5
 * takes 11 and 12, account 6 takes 13.
 */
export function createAddresses(no: number, chance: Chance): Row<'CARI_HESAP_ADRESLERI'>[] {
  return (no % 5 === 0 ? [1, 2] : [1]).map((adres_no) => {
    // The shift by ten gives each address its own draws: 50 to 53 for the first and 60 to 63 for
    // the second, clear of the 20 to 30 used for the account.
    const draw = (table: number) => chance(table + adres_no * 10, no);
    const ilce = at(ILCELER, no + adres_no - 1);
    return {
      id: no * 2 + adres_no,
      cari_kodu: cariKodu(no),
      adres_no,
      adres: `${ilce.cadde} No:${1 + Math.floor(draw(40) * 180)}`,
      adres_ulke: 'TÜRKİYE',
      adres_il: 'İSTANBUL',
      adres_ilce: ilce.ad,
      tel: `0216000${String((no * 10 + adres_no) % 10_000).padStart(4, '0')}`,
      fax: '',
      ozelnot: draw(41) < 0.1 ? 'Teslimat arka kapıdan' : '',
      konumx: round(ilce.konum[0] + (draw(42) - 0.5) / 60, 6),
      konumy: round(ilce.konum[1] + (draw(43) - 0.5) / 60, 6),
      plasiyer_kodu: 'P01',
      is_update: 0,
      is_delete: 0,
      firma_no: 1,
    };
  });
}
