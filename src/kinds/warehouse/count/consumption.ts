/*
 * Describes a consumption slip, which records goods used in or out of one warehouse, on top of the
 * helpers in `./family`. The start form becomes a header in `create` and a document in `open`. The
 * slip is numbered by series and sequence, and its direction, chosen at the start, is shown as a
 * mark in the lists.
 */
import { html, nothing } from 'lit-html';
import type { DepoSayimDocument } from '../../../document/count';
import { MODUL_TIP } from '../../../domain/enums';
import { storedAs } from '../../../domain/storedKinds';
import { entered, numberRecord } from '../../../entry/header';
import { editorPage } from '../../../flow/editor';
import { STORE_FAILED } from '../../../flow/failures';
import type { Kind } from '../../../flow/kind';
import { edit, editHeader, remove } from '../../../flow/listActions';
import { listLine } from '../../../flow/listLines';
import { words } from '../../../languages/words';
import { texts } from '../texts';
import { countedWarehouse, kalemSatir, opener, quantityRecord, tarihDepo } from './family';

/**
 * Serves both `create` and the `open` of the kind, so a new slip and a reopened one work under the
 * same settings.
 */
const open = opener(
  {
    depoMiktarGoster: 'yetki_depomiktar_sarfevrak',
    ayniKodlu: 'aynikodlu_sarfevrak',
    fiyatGoster: 'yetki_sarfevrak_fiyat_gorsun',
  },
  { standard: [], withoutCari: true },
);

const direction = listLine(['sarf_evrak_tip'], ({ evrak }) => {
  // The number 0 and the text '0' compare alike once they are strings. A missing value becomes
  // 'undefined', matches neither direction and shows no mark.
  const tip = String(evrak.sarf_evrak_tip);
  if (tip === '0') return html`<span><span class="mark blue">Sarf Giriş</span></span>`;
  return tip === '1' ? html`<span><span class="mark red">Sarf Çıkış</span></span>` : nothing;
});

const LINES = [direction, tarihDepo, kalemSatir];

/**
 * The start asks for `evrak_tarihi` alone; `belge_tarihi` can be entered later, in the header
 * edit.
 */
export const consumption = {
  stored: storedAs.SARF_EVRAK,
  title: 'Sarf Evrak',
  pages: {
    start: '/zpages/pelmor_depo/sarfevrak/sarfevrakislem/',
    list: '/zpages/pelmor_depo/sarfevrak/sarfevrak/',
  },
  keepsDay: true,
  start: {
    layout: {
      fields: ['depoid', 'sarf_evrak_tip', 'seri_no', 'sira_no', 'evrak_tarihi', 'aciklama'],
      seri_anahtari: 'seri_sarfevrak',
      labels: { evrak_tarihi: words.date },
      noWarehouse: texts.noCountWarehouse,
    },
    checks: ['evrak_tarihi', 'seri', 'sira'],
    create: (form) =>
      open({
        ...quantityRecord(form),
        ...numberRecord(form),
        modul_tip: MODUL_TIP.SARF_EVRAK,
      }),
  },
  open,
  editor: { title: () => 'Yeni Sarf Evrak', page: editorPage('document_body_deposayim') },
  failedText: STORE_FAILED,
  // Without `before` the result is that falsy value itself, not a text.
  savedText: ({ before }) => before && texts.countSaved,
  list: {
    title: 'Sarf Evrakları',
    unsent: LINES,
    sent: LINES,
    actions: [edit, editHeader, remove],
    empty: texts.noCounts,
  },
  headerEdit: {
    evrak_baslik: 'Sarf Evrak Üst Bilgisi',
    fields: ['depoid', 'seri_no', 'sira_no', 'evrak_tarihi', 'belge_tarihi', 'aciklama'],
    checks: ['seri', 'sira', 'evrak_tarihi'],
    saatli: true,
    // The order matters: `entered` takes the fields of the form first, then both dates are
    // replaced by those handed over in the changes, and the values of the counted warehouse go on
    // top.
    changes: ({ evrak_tarihi, belge_tarihi }, form) => ({
      ...entered(form, form.layout.fields),
      evrak_tarihi,
      belge_tarihi,
      ...countedWarehouse(form),
    }),
  },
} satisfies Kind<DepoSayimDocument>;
