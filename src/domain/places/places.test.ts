/*
 * Checks the tables of provinces, districts and tax offices against each other, then the lookup of
 * single districts.
 */
import { expect, test } from 'vitest';
import { getIlIlceMap, vergiDaireleriGetir } from './places';

test('every district is served by offices of its province, whose place is its plate code', () => {
  const provinces = [...getIlIlceMap()];
  expect(provinces).toHaveLength(81);
  expect(provinces.flatMap(([, districts]) => districts)).toHaveLength(998);
  for (const [place, [il, districts]] of provinces.entries()) {
    for (const ilce of districts) {
      const own = vergiDaireleriGetir(il, ilce);
      // The lookup does not fall back to MERKEZ by itself, so its caller has to.
      const offices = own.length > 0 ? own : vergiDaireleriGetir(il, 'MERKEZ');
      const plates = new Set(offices.map((it) => Math.floor(it.taxofficecode / 1000)));
      // Places count from 0 and plate codes from 1: code 72105 gives plate 72, at place 71. A
      // district without offices fails too, as its set is empty.
      expect([...plates], `${il} ${ilce}`).toEqual([place + 1]);
    }
  }
});

test('offices are found by the exact names, in a list that the caller may change', () => {
  // Without the copy that the lookup makes, this pop would empty the shared table's entry.
  vergiDaireleriGetir('BATMAN', 'SASON').pop();
  expect(vergiDaireleriGetir('BATMAN', 'SASON')).toEqual([
    { taxoffice: 'Sason Malmüdürlüğü', taxofficecode: 72105 },
  ]);
  expect(vergiDaireleriGetir('Batman', 'Sason')).toEqual([]);
  expect(vergiDaireleriGetir('ADANA', 'SEYHAN')).toEqual([]);
});
