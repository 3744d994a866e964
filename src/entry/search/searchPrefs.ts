import { html } from 'lit-html';
import { isRecord, parsePayload } from '../../base/payload';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { ARAMA_SEKLI } from '../../domain/enums';
import { userNumber } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import type { StockListRequest } from '../../store/stock/stockSearch';
import { openPopup } from '../../ui/popup';
import { radioRow } from '../../ui/radioRow';
import { texts } from './texts';
import './searchPrefs.less';

export type Target = NonNullable<StockListRequest['arama_filtre_tipi']>;
type Criteria = NonNullable<StockListRequest['arama_sekli']>;

/** What stock lists look in and how they match. All lists of the device share it. */
export interface SearchPrefs {
  /** 0 code, 1 name, 2 barcode */
  target: Target;
  criteria: Criteria;
}

const KEY = 'search-prefs';

/** What the user's searches look in at first: the name, unless the back office says code or barcode. */
export const usualTarget = (): Target =>
  (['0', '2'] as const).find((it) => Number(it) === userNumber('varsayilan_arama_filtresi')) ?? '1';

export function getSearchPrefs(): SearchPrefs {
  const stored = parsePayload(getlocalstorage(KEY));
  return {
    target: usualTarget(),
    criteria: ARAMA_SEKLI.BASLAYAN,
    ...(isRecord(stored) ? stored : {}),
  };
}

export function setSearchPrefs(prefs: SearchPrefs): void {
  setlocalstorage(KEY, JSON.stringify(prefs));
}

/** What a search can look in, in the order in which it is offered. */
export const searchTargets = [
  ['1', words.stockName],
  ['2', texts.stockBarcode],
  ['0', words.stockCode],
] as const satisfies readonly (readonly [Target, Text])[];

interface Group {
  field: keyof SearchPrefs;
  title: string;
  options: readonly (readonly [value: string, text: Text])[];
}

const groups: readonly Group[] = [
  {
    field: 'target',
    title: 'Arama Kriteri',
    options: searchTargets,
  },
  {
    field: 'criteria',
    title: 'Arama Şekli',
    options: [
      ['0', 'İçeren'],
      ['1', 'İle Başlayan'],
    ],
  },
];

/** Lets the user set how stocks are searched; `search` runs after each change. */
export async function setupSearchPrefs(search: () => unknown): Promise<void> {
  await openPopup(
    (sheet) => {
      const pick = (field: keyof SearchPrefs, value: string) => {
        setSearchPrefs({ ...getSearchPrefs(), [field]: value });
        sheet.redraw();
        search();
      };
      return () => html`
        <div class="toolbar">
          <div class="toolbar-inner">
            <button type="button" class="link" @click=${() => sheet.close()}>Kapat</button>
          </div>
        </div>
        <div class="sheet-modal-inner">
          ${groups.map(
            ({ field, title, options }) => html`
              <h2>${title}</h2>
              <div class="list"><ul>
                ${options.map(([value, text]) =>
                  radioRow(
                    field,
                    ceviriGetir(text),
                    String(getSearchPrefs()[field]) === value,
                    () => pick(field, value),
                  ),
                )}
              </ul></div>
            `,
          )}
        </div>
      `;
    },
    { sheet: true, className: 'filter-sheet-stokekle' },
  );
}
