/*
 * Builds the unplanned transfers between two warehouses, with one kind for each of the types
 * loading, unloading and plain. The type fixes the start page, the right to begin and the layout;
 * from then on the islem_tipi stored in the document decides, so `transfer` can reopen a document
 * of any type. The daily limit on vehicles is checked from the menu and again when the start page
 * is prepared. Saving a new document logs the day, and deleting it removes that entry.
 */
import { html } from 'lit-html';
import type { Numeral } from '../../base/numbers';
import { BaseDocument } from '../../document/document';
import { documentOptions } from '../../document/options';
import type { DocumentContext, EvrakGirdisi } from '../../document/types';
import { DEPO_SEVK_ISLEM_TIPI, MODUL_TIP } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { userNumber } from '../../domain/user';
import {
  currencyRecord,
  type HeaderField,
  type HeaderForm,
  headerRecord,
} from '../../entry/header';
import { editorPage } from '../../flow/editor';
import { showRefusal } from '../../flow/failures';
import type { Kind, Refusal } from '../../flow/kind';
import { edit, editHeader, print, remove } from '../../flow/listActions';
import { listLine, tarihSaat } from '../../flow/listLines';
import { ceviriGetir } from '../../languages';
import { transferRecord } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { choose } from '../../ui/choose';
import { navigate } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import { texts } from './texts';
import {
  kaynakHedef,
  type SevkDocument,
  type SevkEvrak,
  TWO_WAREHOUSES,
  transferRules,
  warehousesRecord,
} from './transferHeader';
import { PLAIN_TRANSFER, TRANSFER_TYPES, type TransferType, transferType } from './transferTypes';
import { isDoneForToday, logVehicle, unlogVehicle } from './vehicleLog';

const LIST_PAGE = '/zpages/deposevk/deposevk/';
const FIELDS: readonly HeaderField[] = [
  'depoid_kaynak',
  'depoid_hedef',
  'seri_no',
  'sira_no',
  'evrak_tarihi',
  'belge_no',
  'belge_tarihi',
];

/**
 * A missing or unknown islem_tipi counts as a plain transfer.
 */
const typeOf = ({ islem_tipi }: Partial<SevkEvrak>) => transferType(islem_tipi) ?? PLAIN_TRANSFER;
const startPage = ({ islem_tipi }: TransferType) => `/zpages/deposevk/deposevksecim/${islem_tipi}`;

function open(evrak: EvrakGirdisi<SevkEvrak>, context?: DocumentContext): SevkDocument {
  // Taken from the document and not from the kind, so that a load reopened through `transfer`
  // keeps the rights for vehicles.
  const { rights, islem_tipi } = typeOf(evrak);
  const isUnloading = islem_tipi === DEPO_SEVK_ISLEM_TIPI.ARAC_BOSALTMA;
  // Quantities are locked only while unloading, and only for a user whose setting is 0;
  // transferEditor then withholds the button that changes them.
  const rules = {
    ...transferRules(evrak),
    options: documentOptions(rights),
    isUnloading,
    locksQuantities: isUnloading && userNumber('yetki_aracb_miktar_degistir') === 0,
  };
  return new BaseDocument<SevkEvrak>(evrak, rules, context);
}

/**
 * islem_tipi comes from the chosen type, as the form has no field for it. It stands after the
 * spreads, so nothing from the form can replace it.
 */
const record = (form: HeaderForm, { islem_tipi }: TransferType): EvrakGirdisi<SevkEvrak> => ({
  ...headerRecord(form),
  ...warehousesRecord(form),
  ...currencyRecord(form, 1),
  islem_tipi,
  modul_tip: MODUL_TIP.DEPO_SEVK,
  ticaret_turu: userNumber('siparis_ticaret_turu'),
  normal_iade: 0,
});

/**
 * Returns undefined when the user may go on. The refusal uses the Turkish title, since the
 * sentence around it is Turkish too.
 */
async function onceADay({ islem_tipi, title }: TransferType): Promise<Refusal | undefined> {
  if (!(await isDoneForToday(islem_tipi))) return undefined;
  return { refused: `Aynı gün içerisinde birden fazla ${title.tr} yapamazsınız!` };
}

/** Offers the types that the user may begin. */
async function deposevk_popovermenu(): Promise<void> {
  // Only a right of exactly 1 puts a type on the menu.
  const type = await choose(
    TRANSFER_TYPES.filter(({ right }) => userNumber(right) === 1).map((answer) => ({
      icon: answer.icon,
      text: ceviriGetir(answer.title),
      answer,
    })),
  );
  if (!type) return;
  // Checked before navigating, so that a refused type never leaves the current page.
  const refusal = await covered(() => onceADay(type));
  if (refusal) await showRefusal(refusal);
  else navigate(startPage(type));
}

/**
 * islem_tipi has to be named beside the fields of tarihSaat, because the drawing reads it for the
 * code.
 */
const heading = listLine(
  [...tarihSaat.fields, 'islem_tipi'],
  (row) => html`
    <strong>${tarihSaat.draw(row)} ${transferType(row.evrak.islem_tipi)?.code}</strong>
  `,
);

/** The types differ in how they start. A stored transfer of any type opens by its own header. */
const kindFor = (type: TransferType): Kind<SevkDocument> => ({
  stored: storedAs.DEPO_SEVK,
  title: type.title,
  pages: {
    start: startPage(type),
    list: LIST_PAGE,
    afterSave: LIST_PAGE,
    // Goes by the cancelled document's own type: a load edited through `transfer` returns to the
    // start page for loads.
    afterCancel: ({ evrak }) => startPage(typeOf(evrak)),
  },
  start: {
    layout: { ...type.layout, fields: FIELDS },
    right: type.right,
    checks: ['seri', 'sira', ...TWO_WAREHOUSES, 'belge_no', 'evrak_tarihi'],
    create: (form) => open(record(form, type)),
    // Cancelling an edit leads to the start page without passing the menu.
    prepare: () => covered(() => onceADay(type)),
  },
  open,
  editor: {
    title: ({ evrak }) => `Yeni ${typeOf(evrak).title.tr}`,
    page: editorPage('document_body_sevk'),
  },
  check: logVehicle,
  savedText: () => texts.transferSaved,
  print: { record: transferRecord, code: PRINT_KIND.DEPOSEVK },
  list: {
    unsent: [heading, kaynakHedef],
    sent: [heading, kaynakHedef],
    actions: [edit, editHeader, remove, print],
    empty: texts.noTransfers,
    create: { text: texts.newTransfer, run: deposevk_popovermenu },
  },
  headerEdit: {
    evrak_baslik: texts.transferHeader,
    fields: [...FIELDS, 'sorumluluk_merkezi'],
    checks: ['seri', 'sira', 'evrak_tarihi'],
    // Takes aciklama and temsilci_kodu out of the usual changes, so that a header edit doesn't
    // write them to a transfer.
    changes: ({ aciklama: _note, temsilci_kodu: _rep, ...changes }) => changes,
  },
  beforeDelete: unlogVehicle,
});

export const transfer = kindFor(PLAIN_TRANSFER);

/**
 * The plain type gets a second kind here, equal in content to `transfer` but another object, so
 * don't compare kinds by identity.
 */
const kinds = new Map(TRANSFER_TYPES.map((type) => [type.islem_tipi, kindFor(type)]));

/**
 * typeOf runs first, so '2' as text finds the same kind as 2, and undefined leads to the plain
 * one. The map holds a kind for each type that typeOf can return.
 */
export const transferKind = (islem_tipi: Numeral | undefined): Kind<SevkDocument> =>
  kinds.get(typeOf({ islem_tipi }).islem_tipi) ?? transfer;
