/*
 * Describes the warehouse count as a kind of document, from its start form through its editor and
 * lists to a later change of its header. The start form and the header edit share one layout and
 * one set of checks, and both pass the form through numberRecord, so the number and its display
 * text come out the same way in both. A started count goes through `open`, which family.ts builds
 * from the rights and the price rule given here.
 */
import { html } from 'lit-html';
import type { DepoSayimDocument } from '../../../document/count';
import { COUNT_PRICES } from '../../../document/prices';
import { TICARET_TURU } from '../../../document/types';
import { MODUL_TIP } from '../../../domain/enums';
import { storedAs } from '../../../domain/storedKinds';
import {
  chosenText,
  entered,
  type HeaderCheck,
  type HeaderForm,
  type HeaderLayout,
} from '../../../entry/header';
import { editorPage } from '../../../flow/editor';
import { STORE_FAILED } from '../../../flow/failures';
import type { Kind } from '../../../flow/kind';
import { edit, editHeader, remove } from '../../../flow/listActions';
import { listLine } from '../../../flow/listLines';
import { words } from '../../../languages/words';
import { texts } from '../texts';
import { countedWarehouse, kalemSatir, opener, quantityRecord, tarihDepo } from './family';

const LAYOUT: HeaderLayout = {
  fields: ['depoid', 'sayim_evrak_no', 'sayim_sira_no', 'evrak_tarihi', 'sayim_tanim'],
  labels: { depoid: texts.countedWarehouse, evrak_tarihi: words.date },
  noWarehouse: texts.noCountWarehouse,
};
const CHECKS: readonly HeaderCheck[] = ['sayim_no', 'sayim_no_sayi', 'evrak_tarihi'];

const open = opener(
  {
    depoMiktarGoster: 'yetki_depomiktar_deposayim',
    ayniKodlu: 'aynikodlu_deposayim',
    fiyatGoster: 'yetki_deposayim_fiyat_gorsun',
  },
  COUNT_PRICES,
);

/**
 * Builds the display text from the cleaned number, so the two cannot differ. Typed as ' ab1 ' with
 * the choice '1.Sayım', it gives sayim_evrak_no 'AB1' and sayimbilgisi 'AB1 - 1.Sayım'.
 */
function numberRecord(form: HeaderForm) {
  const sayim_evrak_no = form.values.sayim_evrak_no.trim().toUpperCase();
  return {
    sayim_evrak_no,
    sayim_sira_no: form.values.sayim_sira_no,
    sayimbilgisi: `${sayim_evrak_no} - ${chosenText(form, 'sayim_sira_no')}`,
  };
}

const LINES = [
  tarihDepo,
  kalemSatir,
  listLine(['sayimbilgisi'], ({ evrak }) => html`<span class="quiet">${evrak.sayimbilgisi}</span>`),
];

export const count = {
  stored: storedAs.DEPO_SAYIM,
  title: texts.countStart,
  pages: { start: '/zpages/deposayim/deposayimislem/', list: '/zpages/deposayim/deposayim/' },
  keepsDay: true,
  start: {
    layout: LAYOUT,
    checks: CHECKS,
    link: {
      icon: 'clock-rotate-left',
      text: 'Kaydedilmemiş Evraklardan Çağır',
      page: '/zpages/deposayim/deposayim_yedekler',
    },
    // The order of the spreads counts. quantityRecord copies the layout's fields as entered, and
    // numberRecord must come after it to put the cleaned number in place of the typed one.
    create: (form) =>
      open({
        modul_tip: MODUL_TIP.DEPO_SAYIM,
        ticaret_turu: TICARET_TURU.TOPTAN,
        ...quantityRecord(form),
        ...numberRecord(form),
        sayim_tanim: form.values.sayim_tanim.trim(),
      }),
  },
  open,
  editor: { title: () => 'Yeni Depo Sayım', page: editorPage('document_body_deposayim') },
  failedText: STORE_FAILED,
  savedText: () => texts.countSaved,
  list: {
    title: texts.countList,
    unsent: LINES,
    sent: LINES,
    actions: [edit, editHeader, remove],
    empty: texts.noCounts,
  },
  headerEdit: {
    evrak_baslik: texts.countHeader,
    ...LAYOUT,
    checks: CHECKS,
    // The date of the first argument is put over whatever `entered` takes from the form. The
    // warehouse and number records follow for the same reason: they replace the raw entries and
    // bring the fields derived from them.
    changes: ({ evrak_tarihi }, form) => ({
      ...entered(form, LAYOUT.fields),
      evrak_tarihi,
      ...countedWarehouse(form),
      ...numberRecord(form),
      sayim_tanim: form.values.sayim_tanim,
    }),
  },
} satisfies Kind<DepoSayimDocument>;
