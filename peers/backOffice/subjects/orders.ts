import { O_EVRAK_TIPI } from '../../../src/domain/enums';
import { checkCustomer, checkLines, documentStep } from '../booking';
import { timeText } from '../books';
import { type Call, type Office, type Subject, textMethod } from '../subject';
import { type Json, number, text } from '../values';

/** Orders and quotations: those that wait here, and those that terminals take. They move nothing. */
export function orders({ wholesaler, books, journal }: Office) {
  /** Orders and quotations travel as lists; a quotation has no responsibility centre. */
  function waiting(tip: number | 'teklif', { body }: Call): Json {
    const day = (date: Date) => timeText(date).slice(0, 10);
    const cari_kodu = text(body.cari_kodu);
    const from = text(body.baslangic_tarihi);
    const to = text(body.bitis_tarihi) || '9999';
    const data = wholesaler.orders
      .filter((order) => order.tip === tip && order.depo_no === text(body.depo_no))
      .filter((order) => cari_kodu === '' || order.cari_kodu === cari_kodu)
      .filter((order) => day(order.tarih) >= from && day(order.tarih) <= to)
      .map((order) => [
        order.seri_no,
        order.sira_no,
        `/Date(${order.tarih.getTime()})/`,
        order.cari_kodu,
        books.find('CARI_HESAPLAR', order.cari_kodu)?.cari_adi ?? '',
        order.toptan ? 1 : 0,
        ...(tip === 'teklif' ? [] : [order.sorumluluk_merkezi]),
        order.doviz_id,
        books.find('DOVIZ', order.doviz_id)?.carpan ?? 1,
      ]);
    return { status: 1, data };
  }

  const withCustomer = (tip: O_EVRAK_TIPI) =>
    documentStep(journal, {
      tip,
      objection: (evrak) => checkCustomer(books, evrak) ?? checkLines(books, evrak),
    });

  return {
    methods: {
      online_siparisler: textMethod((call) => waiting(number(call.body.sip_tipi), call)),
      online_teklifler: textMethod((call) => waiting('teklif', call)),
    },
    steps: {
      8: documentStep(journal, {
        tip: O_EVRAK_TIPI.SUBE_SIPARIS,
        objection: (evrak) => checkLines(books, evrak),
      }),
      13: withCustomer(O_EVRAK_TIPI.SATINALMA_SIPARIS),
      18: withCustomer(O_EVRAK_TIPI.FIRMA_SIPARIS),
      24: withCustomer(O_EVRAK_TIPI.TEKLIF),
      27: documentStep(journal, {
        tip: O_EVRAK_TIPI.SUBE_SIPARIS_TESLIM_ONAY,
        objection: (evrak) => checkLines(books, evrak, { mayBeZero: true }),
      }),
    },
  } satisfies Subject;
}
