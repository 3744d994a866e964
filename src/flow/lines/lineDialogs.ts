import { html } from 'lit-html';
import { isNumeric, toField } from '../../base/numbers';
import { exact } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import type { IskontoOranlari, StokItem } from '../../document/types';
import { userNumber } from '../../domain/user';
import { askQuantity } from '../../entry/line/askQuantity';
import { texts } from '../../entry/line/texts';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { askValues, type ValueField } from '../../ui/askValues';
import { ask, askConfirm, showAlert } from '../../ui/dialogs';
import { facts } from '../../ui/facts';

/*
 * What a tap on a line's buttons asks, in every editor. A dialog works on the line it was opened for,
 * whatever is scanned meanwhile.
 */

export type LineDialog = (document: BaseDocument, line: StokItem) => Promise<void>;

/** Asks for a quantity. What is scanned before the answer comes on top of it. */
export async function withScans(
  quantity: () => number,
  ask: (now: number) => Promise<number | undefined>,
): Promise<number | undefined> {
  const before = quantity();
  const typed = await ask(before);
  return typed === undefined ? undefined : exact(Math.abs(typed) + quantity() - before);
}

export const miktarDegistir: LineDialog = async (document, line) => {
  const miktar = await withScans(
    () => Math.abs(line.miktar),
    (now) => askQuantity(line, now),
  );
  if (miktar === undefined) return;

  // A line that brings goods back counts below 0, and so does what it grows by.
  const signed = line.miktar < 0 ? -miktar : miktar;
  const { status, message } = await document.stokDurumKontrol({
    satir: line,
    depodaki_miktar: line.depodaki_miktar,
    eklenecek_ana_birim_miktar: exact((signed - line.miktar) * Math.abs(line.birim_katsayi)),
    is_butun_siparisler: false,
  });
  const told = message ? showAlert(message) : undefined;
  if (status) return void (await document.satirMiktarDegistir(line, miktar));
  await told;
  await miktarDegistir(document, line);
};

export const fiyatDegistir: LineDialog = async (document, line) => {
  const [typed] =
    (await askValues({
      title: ceviriGetir(texts.enterPrice),
      text: `${line.stok_adi} (${line.doviz_sembol})`,
      fields: [
        {
          value: line.fiyat,
          placeholder: ceviriGetir(texts.newPrice),
          number: true,
          decimals: userNumber('ondalik_basamak_fiyat'),
        },
      ],
    })) ?? [];
  if (typed === undefined) return;
  const fiyat = Math.abs(Number(typed));
  const isAllowed = fiyat !== 0 || document.options.sifir_fiyat_girebilir;
  if (!isNumeric(typed) || !isAllowed) {
    await showAlert(ceviriGetir(isNumeric(typed) ? texts.aboveZero : words.priceNotNumeric));
    return fiyatDegistir(document, line);
  }
  // A price that is only confirmed stays its list's.
  if (fiyat !== line.fiyat) document.satirFiyatDegistir(line, fiyat);
};

/** Asks for discounts in percent until none takes more than there is. */
async function askRates(
  text: string,
  fields: readonly Pick<ValueField, 'label' | 'value'>[],
): Promise<string[] | undefined> {
  const typed = await askValues({
    title: ceviriGetir(texts.enterDiscount),
    text: `${text} (%)`,
    fields: fields.map((field) => ({ ...field, number: true })),
  });
  if (!typed?.some((rate) => Number(rate) > 100)) return typed;
  await showAlert(ceviriGetir(texts.discountAbove100));
  return askRates(
    text,
    fields.map((field, n) => ({ ...field, value: typed[n] ?? field.value })),
  );
}

const RATES = [1, 2, 3, 4, 5, 6, 7] as const;

/** The first rates of a line, as many as the screen has. */
export async function askLineRates(line: StokItem, count: number): Promise<number[] | undefined> {
  const typed = await askRates(
    `${line.stok_adi}\n${ceviriGetir(texts.lineDiscount)}`,
    RATES.slice(0, count).map((n) => ({ label: `İsk. ${n}`, value: line[`iskonto_oran${n}`] })),
  );
  return typed?.map((rate) => Number(rate) || 0);
}

export const iskontoDegistir: LineDialog = async (document, line) => {
  if (line.iskonto_yapilamaz) return showAlert('Bu Stokta İskonto Uygulanamaz!');
  const typed = await askLineRates(line, RATES.length);
  if (!typed) return;
  const rates = RATES.map((n) => [`iskonto_oran${n}`, typed[n - 1]]);
  // The last three aren't shown: what was agreed in them stays.
  const { iskonto_oran8, iskonto_oran9, iskonto_oran10 } = line;
  document.satirIskontoAlanlariUygula(line, {
    ...(Object.fromEntries(rates) as Partial<IskontoOranlari>),
    iskonto_oran8,
    iskonto_oran9,
    iskonto_oran10,
  });
};

export const aciklamaDegistir: LineDialog = async (document, line) => {
  const [typed] =
    (await askValues({
      title: ceviriGetir(texts.enterNote),
      text: line.stok_adi,
      fields: [{ value: line.aciklama, placeholder: ceviriGetir(texts.newNote) }],
    })) ?? [];
  if (typed !== undefined) document.satirAciklamaDegistir(line, typed);
};

export const satirSil: LineDialog = async (document, line) => {
  if (await askConfirm(ceviriGetir(words.askDelete), line.stok_adi)) document.satirSil(line);
};

export async function araToplamIskontoDegistir(document: BaseDocument): Promise<void> {
  const value = document.dip_toplam.iskonto_oran;
  const [typed] = (await askRates(ceviriGetir(texts.subtotalDiscount), [{ value }])) ?? [];
  if (isNumeric(typed)) document.araToplamIskontoUygula(Number(typed));
}

/** How much the document holds in each unit. */
export async function kalemDetaylarGoster({ kalem_bilgileri }: BaseDocument): Promise<void> {
  const units = Object.entries(kalem_bilgileri.birim_detay).map(([label, value]) => ({
    label,
    value: toField(value),
    look: 'number',
  }));
  await ask({
    title: 'Kalem Detay',
    text: '',
    content: html`<div class="units">${facts(units)}</div>`,
    buttons: [],
  });
}
