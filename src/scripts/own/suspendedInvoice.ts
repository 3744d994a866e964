import type { Numeral } from '../../base/numbers';
import * as domain from '../../domain/suspendedInvoice';
import * as kind from '../../kinds/sales/suspendedInvoice';
import { changeStored } from './storedValues';

/* The suspended invoice for scripts, whose operations store what they change. */

export const askida_fatura_getir = () => domain.askida_fatura_getir() ?? '';

export const askida_fatura_durum_guncelle = (
  cari_kodu: string,
  meblag: Numeral,
  acik_dusulsun: boolean,
): void =>
  changeStored(() => domain.askida_fatura_durum_guncelle(cari_kodu, Number(meblag), acik_dusulsun));

/** The one that is suspended already owes so much more; another goes in its place. */
export const fatura_askiya_al = (
  seri_no: string,
  sira_no: Numeral,
  cari_kodu: string,
  meblag: Numeral,
  tahsil_edildi = false,
): void =>
  changeStored(() => {
    const acikta_kalan_meblag = Number(meblag);
    return kind.suspendedAs({ seri_no, sira_no })
      ? domain.askida_fatura_durum_guncelle(cari_kodu, acikta_kalan_meblag, false)
      : kind.fatura_askiya_al({ seri_no, sira_no, cari_kodu, acikta_kalan_meblag, tahsil_edildi });
  });

export const askida_fatura_ust_bilgi_guncelle = (seri_no: string, sira_no: Numeral): void =>
  changeStored(() => kind.askida_fatura_ust_bilgi_guncelle({ seri_no, sira_no }, 0));

/** Another sale of its customer may be suspended in its place. */
export async function askidan_fatura_indir(): Promise<void> {
  const next = kind.askidan_fatura_indir(0);
  changeStored(domain.writtenInvoice);
  const values = await next;
  changeStored(() => (domain.askida_fatura_getir() ? {} : values));
}
