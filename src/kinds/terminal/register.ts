import { html, nothing } from 'lit-html';
import { inLira } from '../../domain/money';
import { keypad } from '../../ui/keypad';
import { KEY, LAYOUT } from '../../ui/keypadLayouts';
import './terminal.less';

export const inKurus = (amount: number): number => Math.round(amount * 100);

export const NO_AMOUNT = 'Tahsil Edilecek Tutar Bilgisi Girilmeden İşlem Tamamlanamaz!';
export const TOO_MUCH = 'Tahsil Edilebilir Toplam Tutardan Fazla Girilemez!';

const ZERO = 48;

/** Gets what has been keyed, in kuruş; nothing while the field is empty. False closes the pad. */
type Entry = (keyed: number | undefined) => unknown;

/** Amounts that are keyed as on a cash register: each digit comes in as the last decimal. */
export function cashRegister(redraw: () => void) {
  let active: { name: string; enter: Entry; keyed?: number | undefined } | undefined;

  function take(keyed: number | undefined): void {
    if (active?.enter(keyed) === false) active = undefined;
    if (active) active.keyed = keyed;
    redraw();
  }
  function close(): void {
    active = undefined;
    redraw();
  }
  const pad = keypad(
    ({ code }) => {
      const keyed = active?.keyed ?? 0;
      const digit = code - ZERO;
      if (code === KEY.enter) close();
      else if (code === KEY.backspace) take(Math.floor(keyed / 10));
      else if (digit >= 0 && digit <= 9) take(keyed * 10 + digit);
    },
    () => take(undefined),
  );

  /** What a tap does that begins a field anew. */
  const begin = (name: string, enter: Entry) => (event: Event) => {
    event.stopPropagation();
    active = { name, enter };
    take(undefined);
  };

  return {
    begin,
    close,
    field: (name: string, amount: number, enter: Entry) => html`
      <button type="button" class=${active?.name === name ? 'amount keying' : 'amount'} @click=${begin(name, enter)}>
        <span class="quiet">${name}</span>
        <strong class=${active?.name === name && active.keyed === undefined ? 'quiet' : ''}>${inLira(amount)}</strong>
      </button>
    `,
    pad: () => (active ? pad(LAYOUT.money) : nothing),
  };
}
