/*
 * First page of the account wizard: it collects the company and its manager, and rates the
 * password while it is typed. Fields write into the manager of the shared newAccount, so entries
 * outlast the page; only the rating is local. Confirming runs kontrol_kullanici_bilgileri and
 * opens the database page if nothing is refused.
 */
import { html, nothing } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { kontrol_kullanici_bilgileri, newAccount } from '../../sync/account/newAccount';
import type { Strength } from '../../sync/account/passwordStrength';
import { bound, formFields, passwordField, textField } from '../../ui/fields';
import type { Screen } from '../../ui/screen';
import { leadsTo, wizardStep } from './register.step';
import { texts } from './texts';

/**
 * Indexed by the score, so the order matters: 0 is veryBad, 3 is good and 4 is strong.
 */
const LEVELS = [texts.veryBad, texts.bad, texts.poor, texts.good, texts.strong] as const;

const meter = (strength: Strength | undefined) => html`
  <div class="password-strength">
    <meter max="4" low="2" high="2.5" optimum="4" value=${strength?.score ?? 0} aria-label=${ceviriGetir(texts.result)}></meter>
    ${
      strength
        ? html`<p>${ceviriGetir(texts.result)}: <b>${ceviriGetir(LEVELS[strength.score])}</b></p>
            <p class="quiet">${strength.feedback}</p>`
        : nothing
    }
  </div>
`;

const register: Screen = (page) => {
  const { manager } = newAccount;
  let strength: Strength | undefined;
  async function rate(): Promise<void> {
    // Loaded on first use, which keeps the rating code out of the page's start. The password is
    // read after this wait, so a slow load rates the latest text.
    const { passwordStrength } = await import('../../sync/account/passwordStrength');
    strength = manager.sifre ? passwordStrength(manager.sifre) : undefined;
    page.redraw();
  }
  // Rates a password already entered when the user comes back to this page.
  page.onShow(() => rate().catch(console.error));

  const confirm = leadsTo('register_database', kontrol_kullanici_bilgileri);
  return wizardStep(ceviriGetir(texts.managerStep), confirm, () =>
    formFields(
      textField(bound(manager, 'firma_unvani', ceviriGetir(texts.enterCompany))),
      textField(bound(manager, 'email', ceviriGetir(texts.enterEmail))),
      textField({
        ...bound(manager, 'kullanici_adi', ceviriGetir(texts.enterUserName)),
        // Replaces the writer from bound: "Ali" is stored as "ali", and the redraw shows it.
        write(name) {
          manager.kullanici_adi = name.toLowerCase();
          page.redraw();
        },
      }),
      passwordField({
        ...bound(manager, 'sifre', ceviriGetir(texts.enterPassword)),
        write(password) {
          manager.sifre = password;
          rate().catch(console.error);
        },
      }),
      meter(strength),
      passwordField(bound(manager, 'sifre_tekrar', ceviriGetir(texts.repeatPassword))),
    ),
  );
};

export default register;
