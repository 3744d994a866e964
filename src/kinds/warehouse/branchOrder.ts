/*
 * Describes a branch order, by which a receiving warehouse orders goods from a supplying one, as
 * one record for the shared document flow. A filled-in start form goes through `create`, which
 * gathers the header from several record helpers and hands it to `open`. A header that already
 * exists can be given to `open` directly, so both ways end with the same options and the same
 * price direction. A later edit of the header passes through `changes` instead, which reads the
 * two warehouses from the form again.
 */
import { BaseDocument } from '../../document/document';
import { documentOptions } from '../../document/options';
import { transferPrices } from '../../document/prices';
import type { DocumentContext, EvrakGirdisi } from '../../document/types';
import { MODUL_TIP } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { userNumber } from '../../domain/user';
import {
  currencyRecord,
  customerRecord,
  type HeaderField,
  headerRecord,
  lastChosen,
  notesRecord,
} from '../../entry/header';
import { editorPage } from '../../flow/editor';
import type { Kind } from '../../flow/kind';
import { controlLabel, edit, editHeader, print, remove } from '../../flow/listActions';
import { tarihSaat } from '../../flow/listLines';
import { branchOrderRecord } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { NUMBER_AND_NOTES } from '../sales/fields';
import { SEEN_FROM_BRANCH } from './branchOrders';
import { texts } from './texts';
import {
  kaynakHedef,
  ORDER_LABELS,
  type SevkDocument,
  type SevkEvrak,
  TWO_WAREHOUSES,
  warehousesRecord,
} from './transferHeader';

/**
 * The supplier comes first, then the receiver. The header edit also takes this pair as its
 * changeable fields, so a field added here shows up in the start form and in the header edit
 * alike.
 */
const WAREHOUSES: readonly HeaderField[] = ['depoid_kaynak', 'depoid_hedef'];
const FIELDS = [...WAREHOUSES, ...NUMBER_AND_NOTES];

/** The customer in its header is only carried along: no terms apply. */
const open = (
  evrak: EvrakGirdisi<SevkEvrak>,
  { cari: _cari, ...context }: DocumentContext = {},
): SevkDocument =>
  new BaseDocument<SevkEvrak>(
    evrak,
    {
      options: documentOptions({
        depoMiktarGoster: 'yetki_depomiktar_subesiparis',
        ayniKodlu: 'aynikodlu_subesiparis',
        altIskonto: false,
        sifirFiyat: 'yetki_subesiparis_fiyat_sıfır',
      }),
      // The reverse of a transfer: its goods are priced for the warehouse that sends them.
      prices: transferPrices(evrak.depoid_hedef ?? '', evrak.depoid_kaynak ?? ''),
      isUnpaid: true,
    },
    context,
  );

/**
 * The start and the header edit run the same checks but for `belge_no`, which is checked at the
 * start alone. A field added to one list of checks has to be considered for the other too.
 */
export const branchOrder: Kind<SevkDocument> = {
  stored: storedAs.SUBE_SIPARIS,
  title: texts.branchOrder,
  pages: {
    start: '/zpages/pelmor_depo/subesiparis/subesiparissecim/',
    list: '/zpages/pelmor_depo/subesiparis/subesiparis/',
  },
  start: {
    title: texts.branchOrderSlip,
    layout: {
      fields: FIELDS,
      seri_anahtari: 'seri_subesiparis',
      pickers: SEEN_FROM_BRANCH,
      labels: ORDER_LABELS,
    },
    checks: ['seri', 'sira', ...TWO_WAREHOUSES, 'belge_no', 'evrak_tarihi'],
    // Later spreads win over earlier ones, so `modul_tip` and `ticaret_turu` stand last and hold
    // whatever the helpers return. The customer is not read from this form: `customerRecord` is
    // given `lastChosen` in its place.
    create: (form) =>
      open({
        ...headerRecord(form),
        ...warehousesRecord(form),
        ...customerRecord({ cari: lastChosen }),
        ...notesRecord(form),
        ...currencyRecord(form, 1),
        modul_tip: MODUL_TIP.SUBE_SIPARIS,
        ticaret_turu: userNumber('siparis_ticaret_turu'),
      }),
  },
  open,
  editor: {
    title: () => 'Yeni Şube Sipariş',
    page: editorPage('document_body_sevk'),
    catalogue: { right: 'yetki_sube_siparis', name: 'Şube Sipariş', completion: 'Sipariş Tamamla' },
  },
  print: { record: branchOrderRecord, code: PRINT_KIND.SUBE_SIPARIS, isOffered: () => false },
  list: {
    unsent: [tarihSaat, kaynakHedef],
    sent: [tarihSaat, kaynakHedef],
    actions: [edit, editHeader, remove, print, controlLabel],
    reprintsAtOnce: true,
  },
  headerEdit: {
    evrak_baslik: texts.branchOrderHeader,
    fields: FIELDS.filter((field) => field !== 'proje_alani'),
    changeable: { fields: WAREHOUSES, pickers: SEEN_FROM_BRANCH },
    checks: ['seri', 'sira', ...TWO_WAREHOUSES, 'evrak_tarihi'],
    // `temsilci_kodu` is taken out, so an edit of the header never passes it on. The warehouses
    // are spread last so that those of the form win over values of the same name in `changes`.
    changes: ({ temsilci_kodu: _rep, ...changes }, form) => ({
      ...changes,
      ...warehousesRecord(form),
    }),
  },
};
