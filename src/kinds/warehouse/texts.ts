/*
 * Holds the Turkish and English wording for the warehouse screens: transfers, vehicle loading and
 * unloading, branch orders, the picking list and counts. Other code refers to an entry by its key
 * and mostly passes the whole pair on, leaving the choice of language to the place that shows it.
 * Some code reads `tr` directly, such as the editor title and the daily refusal in transfer.ts, so
 * those stay Turkish in either language.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the entries against Texts but keeps the exact keys, so a misspelt key fails
 * to compile where it is used. Several entries serve more than one screen: transferSaved belongs
 * to planned and unplanned transfers alike, and supplying and ordering are the labels in
 * ORDER_LABELS. The Turkish title of `loading` is also built into the refusal of a second load,
 * whose wording transfer.test.ts expects, so a new wording there has to be matched in the test.
 */
export const texts = {
  saveNotOrdered: {
    tr: 'Siparişten farklı veya fazla stok eklediniz.  Kaydetmek İstediğinize Emin misiniz?',
    en: 'You added different or excess product or service from the order. Are You Sure You Want To Save?',
  },
  notOrderedForbidden: {
    tr: 'Siparişten farklı veya fazla stok eklemeniz yasaklanmıştır. Lütfen bu stokları silerek işlem yapınız.',
    en: 'It is forbidden to add different or excess product or service from the order. Please delete these product or service and continue.',
  },
  transfer: { tr: 'Depo Sevk', en: 'Warehouse Shipment' },
  loading: { tr: 'Araç Yükleme', en: 'Vehicle Loading' },
  unloading: { tr: 'Araç Boşaltma', en: 'Vehicle Unloading' },
  newTransfer: { tr: 'Yeni Sevk', en: 'New Shipment' },
  source: { tr: 'Kaynak Depo', en: 'Source Warehouse' },
  target: { tr: 'Hedef Depo', en: 'Target Warehouse' },
  supplying: {
    tr: 'Kaynak Depo(Sipariş Karşılayacak Depo)',
    en: 'Source Warehouse(Sipariş Karşılayacak Depo)',
  },
  ordering: { tr: 'Hedef Depo(Sipariş Veren Depo)', en: 'Target Warehouse(Sipariş Veren Depo)' },
  vehicle: { tr: 'Araç', en: 'Vehicle' },
  transferHeader: { tr: 'Depo Sevk Üst Bilgisi', en: 'Warehouse Shipment Header' },
  transferSaved: {
    tr: 'Depo Sevk kaydedildi. Evrakı sunucuya göndermek için Veri Gönder menüsünü kullanınız.',
    en: 'Warehouse Shipment was saved. Use the Send Data button to send the document to the server.',
  },
  noTransfers: {
    tr: 'Sunucuya gönderilmemiş sevk evrakı bulunamadı',
    en: 'No shipping documents sent to the server',
  },
  plannedTransfer: { tr: 'Planlı Deposevk', en: 'Planned Warehouse shipment' },
  plannedTransferHeader: {
    tr: 'Planlı Deposevk Üst Bilgisi',
    en: 'Planned Warehouse Shipment Header',
  },
  branchOrder: { tr: 'Şube Sipariş', en: 'Branch Order' },
  branchOrderSlip: { tr: 'Şube Sipariş Fişi', en: 'Branch Order Document' },
  branchOrderHeader: { tr: 'Şube Sipariş Üst Bilgisi', en: 'Branch Order Header' },
  targetName: { tr: 'Hedef Depo Adı', en: 'Target Warehouse Name' },
  preview: { tr: 'Ön İzleme', en: 'Preview' },
  smallerText: { tr: 'Yazıyı küçült', en: 'Smaller text' },
  largerText: { tr: 'Yazıyı büyüt', en: 'Larger text' },
  cancel: { tr: 'İptal', en: 'Cancel' },

  countStart: { tr: 'Depolar Sayım', en: 'Warehouse Count' },
  countList: { tr: 'Depo Sayım İşlemleri', en: 'Warehouse Counts' },
  countHeader: { tr: 'Sayım Üst Bilgisi', en: 'Counting Header' },
  countedWarehouse: { tr: 'Sayılacak Depo', en: 'Warehouse to be counted' },
  noCountWarehouse: {
    tr: 'Depo Tanımı Bulunamadı. Sayım İşlemleri İçin Lütfen Önce Depo Tanımlayınız.',
    en: 'Warehouse Definition Not Found. For Counting, Please Define Warehouse First.',
  },
  countSaved: {
    tr: 'Sayım kaydedildi. Evrakı sunucuya göndermek için Veri Gönder menüsünü kullanınız.',
    en: 'The count was saved. Use the Send Data button to send the document to the server.',
  },
  noCounts: {
    tr: 'Sunucuya gönderilmemiş sayım sonucu bulunamadı',
    en: 'No count results that wait to be sent',
  },
} satisfies Texts;
