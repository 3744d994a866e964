import { documentKinds, MODUL_TIP } from '../../domain/storedKinds';
import { userText } from '../../domain/user';
import { CUSTOMER_HEADER, HEADER_EDIT_FIELDS, type Kind } from '../flow/kind';
import { depoCari, firmaAdi, tarih } from '../flow/listLines';

export const quotation = {
  document: documentKinds[MODUL_TIP.TEKLIF],
  title: 'Teklif',
  header: { fields: CUSTOMER_HEADER, seri_anahtari: 'seri_teklif' },
  checks: [
    'doviz',
    'seri',
    'sira',
    'depo',
    'cari',
    'adres',
    'belge_no',
    'belge_no_uzunluk',
    'evrak_tarihi',
  ],
  particulars: () => ({ evrak: { ticaret_turu: userText('siparis_ticaret_turu') } }),
  headerEdit: {
    evrak_baslik: 'Teklif Üst Bilgisi',
    fields: HEADER_EDIT_FIELDS,
    checks: ['seri', 'sira', 'evrak_tarihi'],
    saatli: true,
  },
  lines: {
    unsent: [firmaAdi, tarih, depoCari],
    sent: [firmaAdi, tarih, depoCari],
  },
} satisfies Kind;
