/*
 * Checks the texts that reach the printed page: amounts and carried sums from `linePages`, the cut
 * of a note, and the type and number from `dataLines`. Real sale documents feed the first test,
 * plain objects the others, so no PDF is drawn.
 */
import { expect, test } from 'vitest';
import { header, rules, setUpUser, stock } from '../../document/fixture';
import { SaleDocument } from '../../document/sale';
import { satirToplamHesapla } from '../../document/totals';
import { dataLines, type SaleRecord } from './header';
import { linePages, shortNote } from './rows';

test.each([
  { currency: 'TL', rate: 1, devreden: '52.650,00 TL', nakli: '57.915,00 TL' },
  { currency: 'USD', rate: 32.5, devreden: '1.620,00 USD', nakli: '1.782,00 USD' },
])('a dollar line in a document in $currency', async ({ currency, rate, devreden, nakli }) => {
  setUpUser();
  const first = new SaleDocument(header(), rules(), {});
  await first.satirEkle(stock({ doviz_sembol: 'USD', doviz_kuru: 32.5 }), 2);
  const stok_listesi = first.stok_listesi.flatMap((line) =>
    Array.from({ length: 11 }, () => ({ ...line, iskonto_oran1: 10, iskonto_oran2: 10 })),
  );
  const given = header({ doviz_sembol: currency, doviz_kuru: rate, stok_listesi });
  const { evrak } = new SaleDocument(given, rules(), { isStored: true });
  // The copies were given new discount rates after their totals were worked out, so each line is
  // calculated again.
  for (const line of evrak.stok_listesi) satirToplamHesapla(line, evrak);

  expect(linePages(evrak)[1]).toMatchObject({
    devreden,
    nakli,
    rows: [
      {
        no: 11,
        fiyat: '100,00 USD',
        iskonto: '38,00 USD',
        iskonto_oran: '(%19.00)',
        kdv: '18,00 USD',
        toplam: '162,00 USD',
        kur: '(Kur: 32,50 TL)',
      },
    ],
  });
});

test('a line break takes five characters of a note', () => {
  // The carriage return is dropped free of charge; 1 for the a and 5 for the break leave 194 of
  // the 200.
  expect(shortNote(`a\r\n${'b'.repeat(300)}`)).toBe(`a\n${'b'.repeat(194)}`);
});

test.each([
  ['an invoice', { documentno: 'ABC1' }, 'Satış Faturası', 'ABC1'],
  ['a return', { normal_iade: '1' }, 'İade Faturası', 'IAD 7'],
  ['an electronic return', { normal_iade: 1, edoc_type: 2 }, 'İade Faturası', 'IAD 7'],
  ['a dispatch note', { normal_iade: 1, edoc_type: 3 }, 'Sevk', 'IAD 7'],
])('%s says what it is, and its number', (_, given, type, no) => {
  const record = { evrak_turu: 0, documentno: '', evrakseri: 'IAD', evraksira: '7', ...given };
  const lines = new Map(dataLines({ invoicedate: '2024-05-01', ...record } as SaleRecord));
  expect([lines.get('Fatura Tipi'), lines.get('Fatura No')]).toEqual([type, no]);
});
