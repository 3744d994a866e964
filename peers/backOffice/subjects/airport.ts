import * as v from 'valibot';
import { html } from '../../demo/html';
import { barcodes, button, note, table } from '../../demo/pieces';
import { action } from '../../standIn';
import { ANA_DEPO, birimId } from '../data/company';
import { type Office, type Subject, textMethod } from '../subject';
import { text } from '../values';

const VEHICLES = { APRON1: 'Apron Aracı 1', APRON2: 'Apron Aracı 2' };
const STAFF = { PRS1001: 'Selin Aydın', PRS1002: 'Murat Kaya' };
const SERIES = 'HVA';
const VAT = 4;

const Hire = v.object({
  vehicle: v.picklist(Object.keys(VEHICLES)),
  badge: v.picklist(Object.keys(STAFF)),
});

/** The airport desk. No terminal sends its hires, so the office enters them by hand. */
export function airport({ books }: Office) {
  const hires: (v.InferOutput<typeof Hire> & { sira_no: number })[] = [];
  let isSetUp = false;

  function setUp() {
    isSetUp = true;
    for (const [cari_kodu, cari_adi] of Object.entries(VEHICLES)) {
      books.put('CARI_HESAPLAR', {
        cari_kodu,
        cari_adi,
        cari_cari_kilitli_flg: 'false',
        bakiye: 0,
      });
    }
    for (const [stok_kodu, stok_adi] of Object.entries(STAFF)) {
      const unit = { birim1_adi: 'ADET', birim1_katsayi: 1 };
      books.put('STOKLAR', { stok_kodu, stok_adi, perakende_kdv: VAT, toptan_kdv: VAT, ...unit });
      books.put('BARKOD_TANIMLARI', { bar_kodu: stok_kodu, stok_kodu, birim: birimId('ADET') });
    }
  }

  const fits = (asked: unknown, code: string) =>
    asked === null || text(asked).toUpperCase() === code;

  const openHires = textMethod(({ body: { cari_kodu, stok_kodu } }) => {
    if (!cari_kodu && !stok_kodu) return { status: 99 };
    const data = hires
      .filter(({ vehicle, badge }) => fits(cari_kodu, vehicle) && fits(stok_kodu, badge))
      .map(({ vehicle, sira_no }) => ({
        cari_adi: books.find('CARI_HESAPLAR', vehicle)?.cari_adi,
        cari_kodu: vehicle,
        seri: SERIES,
        sira_no,
        depo_id: Number(ANA_DEPO),
        depo_adi: books.find('DEPOLAR', ANA_DEPO)?.depo_adi,
      }));
    return { status: 1, data };
  });

  const lines = textMethod(({ body: { seri_no, sira_no } }) => {
    if (!Array.isArray(seri_no) || !Array.isArray(sira_no)) return { status: 99 };
    const data = hires
      .filter((it) =>
        seri_no.some((seri, n) => seri === SERIES && Number(sira_no[n]) === it.sira_no),
      )
      .map(({ badge, sira_no: id }) => [
        ...[id, 0, badge, books.find('STOKLAR', badge)?.stok_adi],
        ...[1, 'ADET', 1, '', 0, '', 0, '', 0],
        // Ordered, delivered, in stock; price, its list, its currency and rate.
        ...['1', '0', 0, 100, 1, 1, 1],
        ...Array(10).fill(0),
        ...[VAT, 0, ''],
      ]);
    return { status: 1, data };
  });

  const cards = (title: string, names: Record<string, string>) =>
    Object.entries(names).map(([code, about]) => ({ title, code, about }));
  const desk = () => html`
    ${barcodes([...cards('Vehicle', VEHICLES), ...cards('Badge', STAFF)])}
    ${button('Enter a hire', 'airport-hire', { asked: { vehicle: 'Vehicle', badge: 'Badge' } })}
    ${table(hires, { Vehicle: (it) => it.vehicle, Badge: (it) => it.badge }, 'No vehicle is out.')}`;

  return {
    methods: { arac_islemde_mi: openHires, online_siparis_detaylar: lines },
    changes: {
      'airport-set-up': action(v.object({}), setUp),
      'airport-hire': action(Hire, (hire) => {
        hires.push({ ...hire, sira_no: hires.length + 1 });
      }),
    },
    section: () => ({
      title: 'Airport desk',
      content: html`
        ${note('Add its vehicles and staff, download data in the terminal, and open /?ekran=hava-alani. A vehicle can be taken back once its hire is entered here.')}
        ${isSetUp ? desk() : button('Add vehicles and staff', 'airport-set-up')}`,
    }),
  } satisfies Subject;
}
