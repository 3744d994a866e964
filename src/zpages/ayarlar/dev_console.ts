/*
 * Runs scripts typed by the user and shows them with their output as a growing log. A sent command
 * goes into the history first and then to `runScript`; what it writes through the global
 * `DebugWrite`, and errors, are added to the same history. Without admission none of this is set
 * up, and the screen goes back as soon as it is shown.
 */
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { runScript } from '../../platform/scripts';
import { takeAdmission } from '../../templates/settings/console';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { goBack, type Screen } from '../../ui/screen';
import './dev_console.less';

const dev_console: Screen = (page) => {
  if (!takeAdmission()) {
    page.onShow(goBack);
    return () => navbar({ title: 'Konsol' });
  }
  const history: { isCmd: boolean; msg: string }[] = [];
  let command = '';

  // The redraw must come before the lookup, as the new line is not in the page until then.
  function append(isCmd: boolean, msg: string): void {
    history.push({ isCmd, msg });
    page.redraw();
    page.el.querySelector('.console-history > :last-child')?.scrollIntoView({ block: 'nearest' });
  }
  const debugWrite = (output: unknown): void => append(false, String(output));
  // Scripts find the function by its global name. Sending `DebugWrite(1 + 1)` adds two lines: the
  // command, then the output `2`.
  Object.assign(globalThis, { DebugWrite: debugWrite });

  const showError = (error: unknown) =>
    debugWrite(`Error: ${error instanceof Error ? error.message : error}`);
  // Most operations answer later, when the command has long ended.
  globalThis.addEventListener('unhandledrejection', ({ reason }) => showError(reason), {
    signal: page.signal,
  });

  async function sendCmd(): Promise<void> {
    // The text is taken and cleared before `append` redraws, so that redraw empties the field.
    // Typing changes `command` without a draw, so lit would compare '' with the '' it drew last
    // and leave the typed text; `live` compares with the field itself.
    const script = command;
    command = '';
    append(true, script);
    await runScript(script).catch(showError);
  }

  return () => html`
    ${navbar({ title: 'Konsol' })}
    <div class="page-content console">
      <div class="console-history" role="log">
        ${history.map(({ isCmd, msg }) => html`<pre class=${isCmd ? 'command' : 'output'}>${msg}</pre>`)}
      </div>
      <div class="console-entry">
        <textarea
          id="cmdTextarea"
          aria-label="Komut"
          placeholder="DebugWrite(1 + 1)"
          autocapitalize="none"
          spellcheck="false"
          .value=${live(command)}
          @input=${(event: Event) => {
            command = (event.target as HTMLTextAreaElement).value;
          }}
        ></textarea>
        <button type="button" class="button button-fill button-large" aria-label="Gönder" @click=${sendCmd}>
          ${icon('paper-plane')}
        </button>
      </div>
    </div>
  `;
};

export default dev_console;
