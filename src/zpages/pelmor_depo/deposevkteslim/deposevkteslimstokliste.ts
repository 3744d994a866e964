/*
 * Shows the stock that waits in transit between the two chosen warehouses and lets the user
 * confirm it row by row. `load` fills `rows` from the shared choice at the start, after each
 * completed download and after each confirmation. Tapping a row opens it and reveals its confirm
 * button; back leads to the start page and skips the selection.
 */
import { html, nothing } from 'lit-html';
import { exact } from '../../../base/rounding';
import { GLOBAL_EVENTS } from '../../../domain/events';
import { hasLostRight } from '../../../flow/rights';
import { ceviriGetir } from '../../../languages';
import { words } from '../../../languages/words';
import {
  deposevkteslim_onay,
  nakliye_stoklari_getir,
  type TransitRow,
} from '../../../store/stock/transit';
import { dbErrorHandler, showAlert } from '../../../ui/dialogs';
import { facts } from '../../../ui/facts';
import { oneAtATime } from '../../../ui/guard';
import { icon } from '../../../ui/icon';
import { backButton, navbar } from '../../../ui/navbar';
import { goBackTo, type Screen } from '../../../ui/screen';
import { covered } from '../../../ui/waiting';
import { FOLDER, glb_depo_sevk_teslim, transitTitle } from './deposevkteslim.state';
import { texts } from './texts';
import '../../../flow/list.less';

const deposevkteslimbitti = () => goBackTo(`${FOLDER}/deposevkteslim/`);

const screen: Screen = (page) => {
  const teslim = glb_depo_sevk_teslim;
  // Undefined until the first load ends, which keeps "not loaded yet" apart from "nothing waits".
  let rows: readonly TransitRow[] | undefined;
  // Holds one id, so opening a row closes the one that was open. An id also survives a reload,
  // which brings new row objects.
  let opened: TransitRow['id'] | undefined;

  const load = async () => {
    rows = await nakliye_stoklari_getir(teslim);
    page.redraw();
  };
  load().catch(dbErrorHandler);
  // A download can change what waits, so the list is read again. The page's signal ties the
  // subscription to this page.
  GLOBAL_EVENTS.onDownloadComplete.subscribe(() => void load().catch(dbErrorHandler), page.signal);

  const confirm = oneAtATime(async (row: TransitRow) => {
    // The right is asked for under the start page's path and at each confirmation, since it can be
    // lost while this page is open.
    if (await hasLostRight({ pages: { list: `${FOLDER}/deposevkteslim/` } })) return;
    let isConfirmed: boolean;
    try {
      isConfirmed = await covered(() => deposevkteslim_onay(teslim, row));
      // Reloads whatever the answer was, so the list behind the message is already up to date. An
      // error in either step goes to the handler and no result is announced.
      await covered(load);
    } catch (error) {
      return dbErrorHandler(error);
    }
    // A download may have taken it away: somebody else has received it.
    await showAlert(ceviriGetir(isConfirmed ? texts.confirmed : texts.nothingWaits));
  });

  // The quantity is stored in base units and divided by the unit's factor: 24 with a `katsayi` of
  // 12 is shown as 2.
  const draw = (row: TransitRow) => {
    const isOpened = row.id === opened;
    const toggle = () => {
      // Uses the state as drawn: a tap on the open row closes it, a tap on another one moves the
      // opening there.
      opened = isOpened ? undefined : row.id;
      page.redraw();
    };
    return html`
      <li class="stored-document">
        <button type="button" class="document-face" aria-expanded=${isOpened} @click=${toggle}>
          <strong class="number-line">${row.stok_adi}</strong>
          <span><b>${row.stok_kodu}</b>&nbsp; ${exact(row.miktar / row.katsayi)} ${row.birimadi}</span>
          ${icon(isOpened ? 'chevron-up' : 'chevron-down')}
        </button>
        ${
          isOpened
            ? html`<div class="document-actions">
                <button type="button" class="button button-fill button-large color-green" @click=${() => confirm(row)}>
                  ${ceviriGetir(texts.confirm)}
                </button>
              </div>`
            : nothing
        }
      </li>
    `;
  };

  // While `rows` is undefined neither rows nor the empty message are drawn; the message needs a
  // loaded list of length 0.
  return () => html`
    ${navbar({
      title: `${ceviriGetir(texts.new)} ${ceviriGetir(transitTitle())}`,
      left: backButton(deposevkteslimbitti),
    })}
    <div class="page-content">
      ${facts([
        { label: ceviriGetir(texts.branch), value: teslim.giris_depo_adi },
        { label: ceviriGetir(words.transitWarehouse), value: teslim.nakliye_depo_adi },
      ])}
      <div class="list list-strong paged-list">
        <ul>
          ${rows?.map(draw)}
          ${rows?.length === 0 ? html`<li class="no-rows">${ceviriGetir(texts.nothingWaits)}</li>` : nothing}
        </ul>
      </div>
    </div>
  `;
};

export default screen;
