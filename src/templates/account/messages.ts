/*
 * Shows one message in a protected popup whose button asks for confirmation before it closes. The
 * text goes into the template as a plain value, so lit-html displays any markup in it as
 * characters.
 */
import { html } from 'lit-html';
import { TERMINAL_MESAJ_TIP } from '../../domain/enums';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { actionBar } from '../../ui/actionBar';
import { askConfirm, UNASKED } from '../../ui/dialogs';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import './messages.less';

/** Shows a message of the back office until the user has confirmed it; the back key leaves it open. */
export async function showSystemMessage(kind: number, text: string): Promise<void> {
  // Every kind other than SISTEM_MESAJ gets the second title, even one that is not known here.
  const title = kind === TERMINAL_MESAJ_TIP.SISTEM_MESAJ ? 'Sistem Mesajı' : 'Yönetici Mesajı';
  await openPopup(
    (popup) => {
      const confirm = async () => {
        // A refusal does nothing, so the message stays open and the button can be pressed again.
        if (await askConfirm('Mesaj okundu olarak işaretlensin mi?')) popup.close();
      };
      return () => html`
        <div class="page">
          ${navbar({ title, left: icon('envelope') })}
          ${actionBar(html`
            <button type="button" class="button button-fill button-large" @click=${confirm}>
              ${ceviriGetir(words.ok)}
            </button>
          `)}
          <div class="page-content"><p class="system-message">${text}</p></div>
        </div>
      `;
    },
    { protect: true, className: UNASKED },
  );
}
