import { BaseDocument } from '../../document/document';
import { documentOptions } from '../../document/options';
import { SALES_PRICES } from '../../document/prices';
import type { DocumentContext, EvrakGirdisi } from '../../document/types';
import { MODUL_TIP } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { getTmpTax } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { VERI_TIPI } from '../../store/documents/dailySummary';
import { editorPage } from '../flow/editor';
import type { Kind } from '../flow/kind';
import { edit, editHeader, print, remove } from '../flow/listActions';
import { depoCari, siparisIcerigi, tarih } from '../flow/listLines';
import { summaryEntry } from '../flow/summary';
import { CUSTOMER_HEADER } from './fields';
import { orderRecord, quotation } from './quotation';
import { texts } from './texts';

function open(evrak: EvrakGirdisi, context: DocumentContext): BaseDocument {
  const isPlanned = Number(evrak.modul_tip) === MODUL_TIP.PLANLI_SIPARIS;
  const options = documentOptions({
    depoMiktarGoster: 'yetki_depomiktar_siparis',
    rezerveGoster: true,
    ayniKodlu: 'aynikodlu_siparis',
    siparis: isPlanned || evrak.stok_listesi?.some((line) => (line.sip_id ?? null) !== null),
    siparisAsim: 'sip_miktarasim_firma_siparis',
    siparisDisi: 'sip_stokekler_firma_siparis',
    altIskonto: 'yetki_iskonto_degistirme',
    sifirFiyat: 'yetki_firmasiparis_fiyat_sıfır',
  });
  return new BaseDocument(
    evrak,
    {
      options,
      prices: SALES_PRICES,
      stoppedBy: 'sipdursun',
      checksZeroPrices: true,
      keepsToRange: !isPlanned,
    },
    context,
  );
}

export const customerOrder: Kind<BaseDocument> = {
  stored: storedAs.FIRMA_SIPARIS,
  title: texts.customerOrder,
  pages: {
    start: '/zpages/pelmor_satis/firmasiparis/firmasiparissecim/',
    list: '/zpages/pelmor_satis/firmasiparis/firmasiparis/',
  },
  stampsVisit: true,
  start: {
    layout: { fields: CUSTOMER_HEADER, seri_anahtari: 'seri_siparis' },
    checks: quotation.start.checks,
    create: (form) => open(orderRecord(form, MODUL_TIP.FIRMA_SIPARIS), { cari: form.cari }),
  },
  open,
  editor: { title: () => 'Yeni Firma Sipariş', page: editorPage('document_body') },
  summary: ({ total }, evrak) => [summaryEntry(VERI_TIPI.SIPARIS, evrak, total)],
  print: { record: getTmpTax, code: PRINT_KIND.FIRMA_SIPARIS },
  list: {
    unsent: [tarih, depoCari, siparisIcerigi],
    sent: [tarih, depoCari],
    actions: [edit, editHeader, remove, print],
  },
  headerEdit: { ...quotation.headerEdit, evrak_baslik: texts.customerOrderHeader },
};
