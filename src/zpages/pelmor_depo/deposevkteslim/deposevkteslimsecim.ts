/*
 * Lets the user pick a branch and a transit warehouse for the shipment begun on the page before.
 * Transit warehouses are at hand when the page is built, while branches are loaded whenever it is
 * shown. Both pickers write through `choose` into the shared object, and the start button goes on
 * to the stock list only when both sides are set.
 */
import { html } from 'lit-html';
import { userText } from '../../../domain/user';
import { noWarehouse, warehouseOption } from '../../../entry/header';
import { texts as flowTexts } from '../../../flow/texts';
import { ceviriGetir, type Text } from '../../../languages';
import { words } from '../../../languages/words';
import { depo_listesi_getir } from '../../../store/stock/stockSearch';
import { nakliye_depolari } from '../../../store/stock/transit';
import { actionBar } from '../../../ui/actionBar';
import { showAlert } from '../../../ui/dialogs';
import { formFields, selectField } from '../../../ui/fields';
import { oneAtATime } from '../../../ui/guard';
import { icon } from '../../../ui/icon';
import { navbar } from '../../../ui/navbar';
import { navigate, type Screen } from '../../../ui/screen';
import {
  FOLDER,
  glb_depo_sevk_teslim,
  KABUL,
  NOT_CHOSEN,
  transitTitle,
} from './deposevkteslim.state';
import { texts } from './texts';

const screen: Screen = (page) => {
  // Taken once, so this page keeps writing to the same object that the stock list will read.
  const teslim = glb_depo_sevk_teslim;
  const isAcceptance = teslim.islem_tipi === KABUL;
  const offered = {
    nakliye: nakliye_depolari().map(warehouseOption),
    giris: [] as ReturnType<typeof warehouseOption>[],
  };

  const choose = (side: keyof typeof offered, code: string) => {
    // Id and name come from the same offered option. A code that isn't offered resets both, so the
    // list must be filled before a default is chosen.
    const option = offered[side].find(({ value }) => value === code);
    teslim[`${side}_depo_id`] = option?.value ?? NOT_CHOSEN;
    teslim[`${side}_depo_adi`] = option?.text ?? '';
  };
  page.onShow(
    oneAtATime(async () => {
      // Delivery leaves out branches that are transit warehouses too. With branches 1 and 5 and
      // transit warehouse 5, delivery offers only 1, acceptance both.
      offered.giris = (await depo_listesi_getir(false))
        .map(warehouseOption)
        .filter(({ value }) => isAcceptance || !offered.nakliye.some((it) => it.value === value));
      // The user's default fills an empty choice only, so coming back to this page keeps what was
      // picked.
      if (teslim.giris_depo_id === NOT_CHOSEN) {
        choose('giris', userText(`varsayilan_${isAcceptance ? 'hedef' : 'kaynak'}_depo_kodu`));
      }
      page.redraw();
      // Checks the list whose picker is drawn first: branches for acceptance, transit warehouses
      // for delivery.
      if (offered[isAcceptance ? 'giris' : 'nakliye'].length === 0) await noWarehouse();
    }),
  );

  const deposevkteslimbasla = oneAtATime(() => {
    if (teslim.giris_depo_id === NOT_CHOSEN) return showAlert(ceviriGetir(texts.chooseBranch));
    if (teslim.nakliye_depo_id === NOT_CHOSEN) return showAlert(ceviriGetir(texts.chooseTransit));
    return navigate(`${FOLDER}/deposevkteslimstokliste/`);
  });

  const picker = (side: keyof typeof offered, label: Text) =>
    selectField({
      id: `${side}_depo_id`,
      label: ceviriGetir(label),
      value: teslim[`${side}_depo_id`],
      options: [{ value: NOT_CHOSEN, text: ceviriGetir(words.select) }, ...offered[side]],
      write: (code) => choose(side, code),
    });
  return () => {
    const pickers = [picker('giris', texts.branch), picker('nakliye', words.transitWarehouse)];
    // Acceptance asks for the branch first, delivery for the transit warehouse first; `toReversed`
    // gives a reversed copy.
    return html`
      ${navbar({ title: ceviriGetir(transitTitle()) })}
      ${actionBar(html`
        <button type="button" class="button button-fill button-large" @click=${deposevkteslimbasla}>
          ${icon('check')}<span>${ceviriGetir(flowTexts.startDocument)}</span>
        </button>
      `)}
      <div class="page-content">${formFields(isAcceptance ? pickers : pickers.toReversed())}</div>
    `;
  };
};

export default screen;
