/*
 * Holds what the transports tell the user, in Turkish and English; they pass an entry to
 * `ceviriGetir` when something fails.
 */
import type { Texts } from '../../languages';

/**
 * `serverSilent` is kept apart from `serverUnreachable` because after a timeout the paper may
 * still have come out. `labelsPrinted` ends in a colon since `sendLabels` puts its figures behind
 * it, as in "2 / 5". Tests match parts of the Turkish wording.
 */
export const texts = {
  serverUnreachable: {
    tr: 'PrintServer bağlantı kurulamıyor.',
    en: 'Print Server cannot be connected.',
  },
  serverRefused: {
    tr: 'PrintServer yazdıramadı. Yazıcıyı kontrol ediniz.',
    en: 'Print Server could not print. Check the printer.',
  },
  serverSilent: {
    tr: 'PrintServer yanıt vermedi. Tekrar yazdırmadan önce kâğıdın çıkıp çıkmadığına bakınız.',
    en: 'Print Server did not answer. Before you print again, see whether the paper has come out.',
  },
  serverWithoutPrinters: {
    tr: 'PrintServer tanımlı yazıcı bulunamadı.',
    en: 'Print Server defined printer not found.',
  },
  bluetoothUnreachable: {
    tr: 'Bluetooth aygıtlarına ulaşılamıyor.',
    en: 'Bluetooth devices are unreachable.',
  },
  nothingPaired: {
    tr: 'Bluetooth listesinde cihaz bulunamadı. Bluetooth açık olduğuna ve yazıcıyı eşleştirdiğinizden emin olun ve tekrar deneyin.',
    en: 'No devices were found in the Bluetooth list. Make sure that Bluetooth is turned on and you have paired the printer and try again.',
  },
  labelsPrinted: { tr: 'Yazdırılan etiket:', en: 'Labels printed:' },
  noLabelsOnUsb: {
    tr: 'Etiketler yalnızca Bluetooth veya ağ yazıcısına gönderilebilir.',
    en: 'Labels can be sent only to a Bluetooth or network printer.',
  },
} satisfies Texts;
