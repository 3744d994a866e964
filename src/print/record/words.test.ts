import { expect, test } from 'vitest';
import { sayiyiYaziyaCevir } from './words';

test.each([
  ['125.5', '*yüzyirmibeş TL elli KR*'],
  ['125.00', '*yüzyirmibeş TL *'],
  ['12,5', '*oniki TL elli KR*'],
  ['1234.567', '*binikiyüzotuzdört TL ellialtı KR*'],
  ['7.01', '*yedi TL bir KR*'],
  ['0', '*  *'],
  ['0.05', '*  beş KR*'],
  ['1000', '*bin TL *'],
  ['11000', '*onbirbin TL *'],
  ['300000', '*üçyüzbin TL *'],
  ['1000000', '*birmilyon TL *'],
  ['1001000', '*birmilyonbirbin TL *'],
  ['2000040000', '*ikimilyarkırkbin TL *'],
  ['-40', '*eksikırk TL *'],
])('%s is said %s', (amount, said) => {
  expect(sayiyiYaziyaCevir(amount, 2, 'TL', 'KR', '*')).toBe(said);
});

test('three digits of a fraction can be said', () => {
  expect(sayiyiYaziyaCevir('1.123', 3, 'TL', 'KR', '*')).toBe('*bir TL yüzyirmiüç KR*');
});
