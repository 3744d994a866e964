/*
 * Shows the sign-in form and sends it to onlinelogindevice. Other pages open it through startLogin
 * or signInWith, which leave their input in module variables and then navigate; the screen reads
 * these once while it is being built. From then on the form object is the state: inputs write
 * straight into it, and signing in passes that same object on.
 */
import { html, nothing } from 'lit-html';
import { userText } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { demo, type LoginForm } from '../../sync/account/account';
import { asTyped } from '../../sync/request';
import { onlinelogindevice } from '../../templates/account/session';
import { dbErrorHandler } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { navigate, type Screen } from '../../ui/screen';
import { texts } from './texts';

/**
 * Outlives the screen: the last kind chosen stays in force until startLogin or signInWith sets
 * another.
 */
let account: 'own' | 'demo' = 'own';

/** Opens the sign-in form, empty or filled in for the demo account. */
export function startLogin(kind: 'own' | 'demo'): void {
  account = kind;
  navigate('/zpages/login/login/');
}

/**
 * A hand-over for one opening of the form. It must be set before navigate, since the screen picks
 * it up while being built.
 */
let given: LoginForm | undefined;

/** Opens the sign-in form with these values in place of the current page, and signs in. */
export function signInWith(form: LoginForm): void {
  // Without this, an earlier demo visit would leave the form in demo mode, with locked fields and
  // no customer number.
  account = 'own';
  given = form;
  navigate('/zpages/login/login/', { replace: true });
}

/**
 * Builds a new form from the stored user values. The password starts empty and has to be typed
 * again.
 */
function remembered(): LoginForm {
  // A stored "0" stands for no customer number, so the field is shown empty instead.
  const musteri_no = userText('musteri_no');
  return {
    musteri_no: musteri_no === '0' ? '' : musteri_no,
    kullanici_adi: userText('kullanici_adi'),
    parola: '',
    yerel_sunucu_adresi: asTyped(userText('yerel_sunucu_adresi')),
    uzak_sunucu_adresi: asTyped(userText('uzak_sunucu_adresi')),
    beni_hatirla: false,
  };
}

type TextField = Exclude<keyof LoginForm, 'beni_hatirla'>;

const login: Screen = (page) => {
  const isDemo = account === 'demo';
  // Values handed over win over the demo account, and that over the remembered ones.
  const form = given ?? (isDemo ? demo() : remembered());
  // The automatic sign-in and the submit button share this one guarded function, so they cannot
  // run side by side. A rejected sign-in ends in dbErrorHandler.
  const signIn = oneAtATime(() => onlinelogindevice(form).catch(dbErrorHandler));
  if (given) page.onShow(signIn);
  // Cleared only after both reads above. Left in place, it would fill in the next opening of the
  // form and sign in again unasked.
  given = undefined;
  const submit = (event: Event) => {
    // Keeps the browser from submitting the form itself, which would reload the page.
    event.preventDefault();
    void signIn();
  };
  // locked has an effect in demo mode alone, where it disables the input. The remote server field
  // is not marked, so it can be edited there too.
  const field = (
    key: TextField,
    text: Text,
    sign: string,
    attributes: { type?: string; locked?: boolean; autocomplete?: string } = {},
  ) => html`
    <li class="item-content item-input item-input-outline">
      <div class="item-media">${icon(sign)}</div>
      <div class="item-inner">
        <div class="item-title item-label">${ceviriGetir(text)}</div>
        <div class="item-input-wrap">
          <input
            name=${key}
            aria-label=${ceviriGetir(text)}
            type=${attributes.type ?? 'text'}
            autocapitalize="none"
            autocomplete=${attributes.autocomplete ?? 'off'}
            spellcheck="false"
            .value=${form[key]}
            ?disabled=${isDemo && attributes.locked}
            @input=${(event: InputEvent) => {
              form[key] = (event.target as HTMLInputElement).value;
            }}
          />
        </div>
      </div>
    </li>
  `;

  // The button in the navbar lies outside the form and reaches it through its form attribute, so
  // both buttons end in submit.
  return () => html`
    ${navbar({
      title: ceviriGetir(words.signIn),
      right: html`<button type="submit" form="login-form" class="link icon-only" aria-label=${ceviriGetir(words.signIn)}>
        ${icon('check')}
      </button>`,
    })}
    <div class="page-content">
      <form id="login-form" @submit=${submit}>
        <div class="block">${ceviriGetir(texts.signInForm)}</div>
        <div class="list list-strong inset">
          <ul>
            ${isDemo ? nothing : field('musteri_no', texts.customerNumber, 'hashtag')}
            ${field('kullanici_adi', texts.userName, 'user', { locked: true, autocomplete: 'username' })}
            ${field('parola', texts.yourPassword, 'lock', { type: 'password', locked: true, autocomplete: 'current-password' })}
            ${field('yerel_sunucu_adresi', texts.localServer, 'house-signal', { locked: true })}
            ${field('uzak_sunucu_adresi', texts.remoteServer, 'tower-cell')}
            <li>
              <label class="item-checkbox item-checkbox-icon-start item-content">
                <input
                  type="checkbox"
                  name="beni_hatirla"
                  @change=${(event: Event) => {
                    form.beni_hatirla = (event.target as HTMLInputElement).checked;
                  }}
                />
                <i class="icon icon-checkbox"></i>
                <div class="item-inner"><div class="item-title">${ceviriGetir(texts.rememberMe)}</div></div>
              </label>
            </li>
          </ul>
        </div>
        <div class="block">
          <button type="submit" class="button button-fill button-large">${ceviriGetir(words.signIn)}</button>
        </div>
      </form>
    </div>
  `;
};

export default login;
