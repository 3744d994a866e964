/*
 * Last page of the wizard: it edits the general settings in newAccount.config and then creates the
 * account. Success leads straight to the sign-in form, which signs in with the returned values.
 */
import { newAccount, pelmor_create } from '../../sync/account/newAccount';
import { showAlert } from '../../ui/dialogs';
import { bound, formFields, numberField, selectField } from '../../ui/fields';
import type { Screen } from '../../ui/screen';
import { signInWith } from './login';
import { askService, wizardStep } from './register.step';

const YES_NO = [
  { value: '1', text: 'Evet' },
  { value: '0', text: 'Hayır' },
];
const INTEGRATORS = [
  { value: '1', text: 'Uyumsoft' },
  { value: '0', text: 'Veriban' },
];

async function create(): Promise<void> {
  const result = await askService(pelmor_create);
  // A refusal is told apart by its text property; the page then stays open with the entries kept.
  if ('text' in result) return showAlert(result.text);
  // Awaited, so the sign-in page opens after the message is closed.
  await showAlert('Kaydınız tamamlanmıştır. Bilgilerinizi mail adresinize gönderdik.');
  signInWith(result);
}

const register_genel2: Screen = (page) => {
  const { config } = newAccount;
  const select = (key: keyof typeof config, label: string, options: typeof YES_NO) =>
    selectField({ ...bound(config, key, label), options });
  return wizardStep('Adım 3 | Genel Ayarlar - 2', create, () =>
    formFields(
      numberField(bound(config, 'ondalik_basamak_fiyat', 'Fiyat Ondalık Basamak')),
      numberField(bound(config, 'ondalik_basamak_miktar', 'Miktar Ondalık Basamak')),
      numberField(bound(config, 'evrak_gonder_suresi', 'E-Evrak Gönder Süresi')),
      numberField({
        ...bound(config, 'son_veri_tarihi', 'Son Veri Tarihi'),
        // Days back from today; not every number keyboard has a minus.
        write(days) {
          // "30" becomes "-30". A negative, zero or empty entry is stored as typed, so typing on
          // after the sign was added does not flip it.
          config.son_veri_tarihi = Number(days) > 0 ? String(-Number(days)) : days;
          page.redraw();
        },
      }),
      select('tum_veri_silinsin', 'Tüm Veri Silinsin mi?', YES_NO),
      select('is_efatura', 'E- Fatura Kullanıyor musunuz?', YES_NO),
      select('is_earsiv', 'E- Arşiv Kullanıyor musunuz?', YES_NO),
      select('entegrator_firma_efatura', 'E-Fatura Entegratör', INTEGRATORS),
      select('entegrator_firma_earsiv', 'E-Arşiv Entegratör', INTEGRATORS),
    ),
  );
};

export default register_genel2;
