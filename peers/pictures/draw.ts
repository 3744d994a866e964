/*
 * Draws an item as an SVG string: a pack chosen by its product group and coloured by its brand,
 * with brand and name on a label; the same item gives the same picture, as nothing random goes in.
 */
import type { Item } from '../backOffice/data/items';

/** Each pack leaves room for the label in its middle. `dark` is for lids and seams. */
const PACKS = {
  // The body has no fill and takes the brand's colour from the group around it in `drawItem`; only
  // the second shape is `dark`.
  bag: (dark: string) =>
    `<path d="M32 16h64q-3 14 4 40v48q0 12-12 12H40q-12 0-12-12V56q7-26 4-40z"/>
     <path d="M31 11h66v10H31z" fill="${dark}"/>`,
  bottle: (dark: string) =>
    `<path d="M56 16h16v14q20 8 20 24v54q0 8-8 8H44q-8 0-8-8V54q0-16 20-24z"/>
     <rect x="53" y="7" width="22" height="11" rx="3" fill="${dark}"/>`,
  jar: (dark: string) =>
    `<rect x="27" y="36" width="74" height="80" rx="16"/>
     <rect x="32" y="24" width="64" height="16" rx="4" fill="${dark}"/>`,
  box: (dark: string) =>
    `<path d="M31 26h66v90H31z"/><path d="M31 26l12-12h64v90l-10 12V26z" fill="${dark}"/>`,
  tub: (dark: string) =>
    `<path d="M20 48h88l-9 60q-1 8-9 8H38q-8 0-9-8z"/>
     <rect x="15" y="38" width="98" height="13" rx="5" fill="${dark}"/>`,
};

/** The product groups that come in each pack; the others come in bags. */
const GROUPS: Record<string, keyof typeof PACKS> = {
  '0103': 'bottle',
  '0104': 'jar',
  '0201': 'tub',
  '0202': 'tub',
  '0203': 'jar',
  '0301': 'box',
  '0302': 'bottle',
  '0303': 'bottle',
  '0401': 'box',
  '0501': 'bottle',
  '0502': 'box',
};

/**
 * The remainder at each letter keeps it within 0 to 359: `AB` gives 65, then (65 * 31 + 66) % 360
 * = 281.
 */
const hueOf = (text: string): number =>
  [...text].reduce((hue, letter) => (hue * 31 + letter.charCodeAt(0)) % 360, 0);

/** The pack of an item in its brand's colour, with a label. */
export function drawItem({ urun, grup, marka }: Item): string {
  const hue = hueOf(marka);
  const dark = `hsl(${hue} 55% 28%)`;
  // Longer text shrinks: at size 8, 12 letters get 72 / 12 = 6.0. Empty text divides by 0, which
  // gives Infinity, and so keeps `size`.
  const line = (words: string, y: number, size: number) =>
    `<text x="64" y="${y}" font-size="${Math.min(size, 72 / words.length).toFixed(1)}">${words}</text>`;
  const [first = '', ...rest] = urun.ad.split(' ');
  // Later shapes cover earlier ones, so the order must stay shadow, pack, label, text.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 128 128">
    <ellipse cx="64" cy="117" rx="42" ry="5" fill="#14202b" opacity=".15"/>
    <g fill="hsl(${hue} 60% 52%)">${PACKS[GROUPS[grup.kod] ?? 'bag'](dark)}</g>
    <rect x="39" y="58" width="50" height="46" rx="6" fill="#fffaf0"/>
    <g font-family="sans-serif" font-weight="700" text-anchor="middle" fill="${dark}">
      ${line(marka, 70, 7)}${line(first, 85, 12)}${line(rest.join(' '), 97, 8)}
    </g>
  </svg>`;
}
