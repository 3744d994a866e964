const UNITS = ['', 'bir', 'iki', 'üç', 'dört', 'beş', 'altı', 'yedi', 'sekiz', 'dokuz'];
const TENS = ['', 'on', 'yirmi', 'otuz', 'kırk', 'elli', 'altmış', 'yetmiş', 'seksen', 'doksan'];
const SCALE = ['', 'yüz', 'bin', 'milyon', 'milyar', 'trilyon', 'katrilyon'];

/** An amount in Turkish words, between two fences so that nothing can be added by hand. */
export function sayiyiYaziyaCevir(
  sayi: string,
  kurusbasamak: number,
  parabirimi: string,
  parakurus: string,
  diyez: string,
  units: readonly string[] = UNITS,
  tens: readonly string[] = TENS,
  scale: readonly string[] = SCALE,
): string {
  const belowThousand = (digits: string): string => {
    const [h = 0, t = 0, u = 0] = [...digits.padStart(3, '0')].map(Number);
    return [h > 1 ? units[h] : '', h > 0 ? scale[1] : '', tens[t], units[u]].join('');
  };
  const [whole = '', fraction = ''] = sayi.replace('-', '').replace(',', '.').split('.');

  let lira = '';
  for (let end = whole.length, group = 0; end > 0; end -= 3, group++) {
    const said = belowThousand(whole.slice(Math.max(end - 3, 0), end));
    if (!said) continue;
    // "bin", not "birbin", but only at the start of the amount.
    const bareThousand = group === 1 && end === 1 && whole[0] === '1';
    lira = (bareThousand ? '' : said) + (group > 0 ? (scale[group + 1] ?? '') : '') + lira;
  }
  const kurus = belowThousand(
    fraction.length === 1 ? `${fraction}0` : fraction.slice(0, Math.min(kurusbasamak, 3)),
  );
  const sign = sayi.startsWith('-') ? 'eksi' : '';
  return `${diyez}${sign}${lira} ${lira && parabirimi} ${kurus && `${kurus} ${parakurus}`}${diyez}`;
}
