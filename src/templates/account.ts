/*
 * Gathers facts about the signed-in user, the last download and the device, and shows them in a
 * popup as pairs of label and value. The device is read first, because three of the rows need its
 * answer; the popup opens only after that. The list is built once, so an open page keeps the
 * values of that moment.
 */
import { html } from 'lit-html';
import { navbar } from '../common/navbar';
import { openPopup } from '../common/popup';
import { getlocalstorage } from '../common/storage';
import { userText } from '../common/user';
import { ceviriGetir, type TextKey } from '../languages';
import { appVersion, readDevice } from '../platform/device';

/** Shows who is signed in, when data last arrived, and which device and version this is. */
export async function showMyAccount(): Promise<void> {
  const { model, version, platform } = await readDevice();
  // Labels stay text keys here and are translated while the template draws; values are shown as
  // they stand.
  const rows: readonly [TextKey, string][] = [
    ['accountUser', `${userText('tam_adi')} (${userText('kullanici_adi')})`],
    ['lastDownload', getlocalstorage('son_veri_tarihi')],
    ['accountNumber', userText('musteri_no')],
    ['appVersion', appVersion],
    ['deviceModel', model],
    ['systemVersion', version],
    ['platform', platform],
    ['serialNumber', userText('deviceUuid')],
  ];
  await openPopup(
    (popup) => () =>
      html`
    <div class="page">
      ${navbar({ title: ceviriGetir('aboutYou') })}
      <div class="page-content">
        <dl class="facts">
          ${rows.map(([label, value]) => html`<div><dt>${ceviriGetir(label)}</dt><dd>${value}</dd></div>`)}
        </dl>
        <div class="block">
          <button type="button" class="button button-fill button-large color-red" @click=${() => popup.close()}>
            ${ceviriGetir('close')}
          </button>
        </div>
      </div>
    </div>
  `,
  );
}
