export const KEY = {
  backspace: 8,
  enter: 13,
  shift: 16,
  symbols: 17,
  moreSymbols: 18,
  space: 32,
} as const;

export const LAYOUT = {
  lower: 0,
  upper: 1,
  symbols: 2,
  moreSymbols: 3,
  numeric: 4,
  money: 5,
} as const;

export interface Key {
  /** What it shows; a key that is no control types this. */
  value: string;
  /** As on a hardware keyboard, so characters share them. Digits have 48 to 57. */
  code: number;
  /** Its base width among the keys of its row. */
  width: number;
}

/** The characters that a hardware keyboard has under each code, besides the letters A to Z. */
// biome-ignore format: a table
const CODES: Readonly<Record<number, string>> = {
  48: '0)', 49: '1!', 50: '2@', 51: '3#', 52: '4$', 53: '5%', 54: '6^', 55: '7&', 56: '8*', 57: '9(',
  69: '€', 73: 'ı', 84: '₺', 186: 'şŞ;:', 187: '+=', 188: ',<', 189: '-_', 190: '.>', 191: 'öÖ/?',
  192: '~', 219: 'ğĞ[{', 220: 'çÇ|', 221: 'üÜ]}', 222: `iİ"'`,
};

const WIDTH = { 0: 49, 2: 72, 3: 96, 4: 120, 12: 340 };

const key = (value: string, code: number, size: keyof typeof WIDTH = 0): Key => ({
  value,
  code,
  width: WIDTH[size],
});

function typing(characters: string, size?: keyof typeof WIDTH): Key[] {
  return [...characters].map((character) => {
    const listed = Object.entries(CODES).find(([, all]) => all.includes(character));
    return key(character, listed ? Number(listed[0]) : character.toUpperCase().charCodeAt(0), size);
  });
}

const backspace = (size?: 3) => key('Sil', KEY.backspace, size);
const enter = (size?: 4) => key('Tamam', KEY.enter, size);

function fourRows(rows: readonly string[], third: Key, fourth: Key): Key[][] {
  const [top = [], middle = [], low = []] = rows.map((row) => typing(row));
  const bottom = [...typing(',', 2), key(' ', KEY.space, 12), ...typing('.', 2), enter(4)];
  return [top, middle, [third, ...low, backspace(3)], [fourth, ...bottom]];
}

const letters = (...rows: string[]) =>
  fourRows(rows, key('Büyük harf', KEY.shift, 2), key('123', KEY.symbols, 3));
const symbols = (other: string, ...rows: string[]) =>
  fourRows(rows, key(other, KEY.moreSymbols, 2), key('ABC', KEY.symbols, 4));
const DIGITS = ['123', '456', '789'].map((row) => typing(row));

/** The rows of each `LAYOUT`. */
export const keyboardLayout: readonly (readonly Key[])[][] = [
  letters('qwertyuıopğü', 'asdfghjklşi', 'zxcvbnmöç'),
  letters('QWERTYUIOPĞÜ', 'ASDFGHJKLŞİ', 'ZXCVBNMÖÇ'),
  symbols('#+=', '1234567890', '@-;()&"', ":/?!'"),
  symbols('123', '[]{}#%^*+=', "_'|~<>$", "₺€?!'"),
  [...DIGITS, [backspace(), ...typing('0'), enter()]],
  [...DIGITS, [backspace(), ...typing('0'), ...typing('.', 2)], [enter()]],
];

/** The layout that is shown after a key; nothing for a key that switches none. */
export function layoutAfter(layout: number, code: number): number | undefined {
  if (code === KEY.shift) return layout === LAYOUT.lower ? LAYOUT.upper : LAYOUT.lower;
  if (code === KEY.moreSymbols)
    return layout === LAYOUT.symbols ? LAYOUT.moreSymbols : LAYOUT.symbols;
  if (code !== KEY.symbols) return undefined;
  return layout === LAYOUT.symbols || layout === LAYOUT.moreSymbols ? LAYOUT.lower : LAYOUT.symbols;
}
