/*
 * Keeps the invoices of the payment terminal in memory and answers the four methods that add,
 * collect, list and look up. An invoice comes in through `put`, gains its paid amount through
 * `collect`, and shows up in `waiting` until it is paid in full. The three share `invoices`;
 * `open` carries a begun collection from `collect` to `waiting`, and `finished` stops a repeated
 * report from being spread twice.
 */
import { PAVOPAY_FATURA_OP_TYPES } from '../../../src/domain/enums';
import { SERIAL_NUMBER, TERMINAL_IP } from '../../paymentTerminal/identity';
import { round } from '../data/numbers';
import { type Office, recordMethod, type Subject } from '../subject';
import { type Json, text } from '../values';

interface Invoice extends Json {
  id: number;
  uuid: string;
  cari_id: string;
  cari_adres_id: string;
  fatura_toplam: number;
  odeme_toplam: number;
  is_iade_talep_edildi: boolean;
}

/** Invoices that are paid at the payment terminal, and how much of each is paid. */
export function terminalInvoices({ wholesaler, books }: Office) {
  wholesaler.addUser('Completes sales and collections on the payment terminal', {
    kullanici_adi: 'pos',
    tam_adi: 'Selin Aksoy',
    plasiyer_pavopay_cihaz_id: 1,
    pavo_cihaz_seri_no: SERIAL_NUMBER,
    pavo_cihaz_ip: TERMINAL_IP,
    yetki_tahsilat_odeme_araci_secim: 2,
    yetki_ts_odeme_araci_secim: 2,
    yetki_is_pavo_tahsilat_fifo: 0,
    // Only what has not been sent can be voided.
    evrak_kaydet_ve_gonder: 0,
  });

  const invoices: Invoice[] = [];
  /** Begun and not yet reported as finished, by customer. */
  const open = new Map<string, string>();
  const finished = new Set<string>();

  /** Before a sale on the terminal, and again with its numbers once it is paid. */
  function put(model: Json): Json {
    // Either the id or the uuid is enough to match, so the second call updates the invoice begun
    // by the first one instead of adding another.
    const known = invoices.find(({ id, uuid }) => id === Number(model.id) || uuid === model.uuid);
    const adres = books
      .since('CARI_HESAP_ADRESLERI', '')
      .find((row) => text(row.id) === text(model.cari_adres_id));
    // Id, date and paid amount come from the known invoice; the rest is taken anew from the call.
    // So sending an invoice again can't wipe out what has been collected on it.
    const invoice: Invoice = {
      id: known?.id ?? invoices.length + 1,
      uuid: text(model.uuid),
      pavopay_sale_id: text(model.pavopay_sale_id),
      belge_no: text(model.belge_no),
      adr_adres: text(adres?.adres),
      seri: text(model.seri),
      sira_no: Number(model.sira_no) || 0,
      cari_id: text(model.cari_id),
      cari_adres_id: text(model.cari_adres_id),
      fatura_toplam: Number(model.fatura_tutar) || 0,
      odeme_toplam: known?.odeme_toplam ?? 0,
      fatura_tarih: known?.fatura_tarih ?? `/Date(${Date.now()})/`,
      is_iade_talep_edildi: model.is_iade_talep_edildi === true,
    };
    if (known) Object.assign(known, invoice);
    else invoices.push(invoice);
    return invoice;
  }

  /** Spreads a finished collection over its invoices, oldest first; a negative one takes it back. */
  function collect(model: Json): Json {
    const uuid = text(model.uuid);
    const customer = text(model.cari_id);
    const step = Number(model.operation_type);
    if (step === PAVOPAY_FATURA_OP_TYPES.TAHSILAT_BASLA) open.set(customer, uuid);
    // Closes only the collection that is open: a late cancel of an earlier uuid must not end the
    // one begun since.
    const closes = () => open.get(customer) === uuid && open.delete(customer);
    if (step === PAVOPAY_FATURA_OP_TYPES.TAHSILAT_IPTAL) closes();
    // Names the customer alone: nothing came of what is open.
    if (step === PAVOPAY_FATURA_OP_TYPES.TAHSILAT_TAMAM_BILGI) open.delete(customer);
    // The amount is part of the key because a reversal may carry the uuid of its collection: 120
    // and -120 both count, a second 120 does not.
    const once = `${uuid}|${model.tahsilat_tutar}`;
    if (step === PAVOPAY_FATURA_OP_TYPES.TAHSILAT_TAMAM && !finished.has(once)) {
      finished.add(once);
      closes();
      let left = Number(model.tahsilat_tutar) || 0;
      const ids = Array.isArray(model.fatura_ids) ? model.fatura_ids.map(Number) : [];
      // The order is that of `invoices`, in which they were added, not that of `fatura_ids`.
      for (const invoice of invoices.filter(({ id }) => ids.includes(id))) {
        // Room is what can still be paid or, for a negative amount, what can be taken back. With
        // invoices of 100 and 50, a collection of 120 pays 100 and 20; then -120 takes back 100
        // and 20.
        const room =
          left < 0 ? -invoice.odeme_toplam : invoice.fatura_toplam - invoice.odeme_toplam;
        const part = left < 0 ? Math.max(left, room) : Math.min(left, room);
        invoice.odeme_toplam = round(invoice.odeme_toplam + part);
        left = round(left - part);
      }
    }
    return {};
  }

  function waiting(model: Json): Json {
    // An invoice has no sale id until its sale is paid on the terminal, and before that it is not
    // offered for collection.
    const faturalar = invoices.filter(
      (invoice) =>
        invoice.cari_id === text(model.cari_id) &&
        invoice.pavopay_sale_id !== '' &&
        !invoice.is_iade_talep_edildi &&
        invoice.odeme_toplam < invoice.fatura_toplam,
    );
    return { tahsilat_kontrol_uuid: open.get(text(model.cari_id)) ?? '', faturalar };
  }

  function byUuid(model: Json): Json | undefined {
    return invoices.find(({ uuid }) => uuid === model.fatura_uuid);
  }

  return {
    methods: {
      pelmor_pavopay_fatura_ekle: recordMethod(({ body }) => put(body)),
      pelmor_pavopay_fatura_tahsilat_ekle: recordMethod(({ body }) => collect(body)),
      pelmor_pavopay_faturalar_getir: recordMethod(({ body }) => waiting(body)),
      pelmor_pavopay_fatura_getir: recordMethod(({ body }) => byUuid(body)),
    },
  } satisfies Subject;
}
