/*
 * Shows the options of a select that is already in the document as radio rows and writes the
 * choice back to it. Link, select and options are read once, when the screen is created; each
 * drawing only filters that copy by the search text. A pick therefore travels through the select
 * itself, whose change event tells the form behind.
 */
import { html } from 'lit-html';
import { fold } from '../base/text';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { icon } from '../ui/icon';
import { navbar } from '../ui/navbar';
import { radioRow } from '../ui/radioRow';
import { goBack, type Screen } from '../ui/screen';
import { searchField } from '../ui/searchField';

/**
 * The options of a select as a list that can be searched. The link that opens it stands beside the
 * select and is named by the route; picking an option is picking it in the select itself.
 */
const smartSelect: Screen = (page) => {
  const link = document.getElementById(page.params.id ?? '');
  const select = link?.parentElement?.querySelector('select');
  // Folded once here, so that a keystroke has only the search text to fold. Without a link or a
  // select the list stays empty and the screen shows its no-result text.
  const options = Array.from(select?.options ?? [])
    .filter(({ hidden }) => !hidden)
    .map(({ text, value }) => ({ text, value, folded: fold(text.trim()) }));
  let search = '';

  const pick = (value: string) => {
    // Picking the value that is already set fires no event and leaves the screen open.
    if (!select || value === select.value) return;
    select.value = value;
    // Setting a value from a script fires no event by itself. This one bubbles, so listeners on an
    // element around the select hear it too.
    select.dispatchEvent(new Event('change', { bubbles: true }));
    goBack();
  };

  return () => {
    const found = options.filter(({ folded }) => folded.includes(fold(search.trim())));
    return html`
      <div class="page">
        ${navbar({
          title: '',
          left: html`<button type="button" class="link" @click=${goBack}>
            ${icon('arrow-left')}<span>${ceviriGetir(words.back)}</span>
          </button>`,
        })}
        <div class="page-content">
          <div class="list-head">
            ${searchField({
              hint: link?.dataset.inputPlaceholder ?? ceviriGetir(words.search),
              typed: (text) => {
                search = text;
                page.redraw();
              },
            })}
          </div>
          ${
            found.length === 0
              ? html`<p class="no-rows">${ceviriGetir(words.noResult)}</p>`
              : html`<div class="list list-strong paged-list"><ul>
                  ${found.map(({ text, value }) =>
                    radioRow('option', text, value === select?.value, () => pick(value)),
                  )}
                </ul></div>`
          }
        </div>
      </div>
    `;
  };
};

export default smartSelect;
