/*
 * Shows the searchable stock list and offers actions for the card that is picked: price, quantity,
 * label or editing. When a page is opened from the list, its search is parked in a module
 * variable, and the next list to be built takes it over, so the way back finds the same search.
 * The user's rights decide whether cards can be added or edited.
 */
import { html, nothing } from 'lit-html';
import { ENTEGRASYON_TIP } from '../../../domain/enums';
import { userNumber } from '../../../domain/user';
import { type CardSearch, cardList, newCardSearch } from '../../../entry/search/cardList';
import { ceviriGetir } from '../../../languages';
import { whileHeld } from '../../../store/cards/following';
import type { CardName } from '../../../store/stock/cardSearch';
import { scanbarcode_etiket_islem } from '../../../templates/labels/labelFlow';
import { texts as labelTexts } from '../../../templates/labels/texts';
import { codeToCheck, editCard, onYeniStokEkleClicked } from '../../../templates/stock/cardPages';
import { texts } from '../../../templates/stock/texts';
import { choose } from '../../../ui/choose';
import { icon } from '../../../ui/icon';
import { navbar } from '../../../ui/navbar';
import { pullable } from '../../../ui/pullable';
import { navigate, type Screen } from '../../../ui/screen';

/** The list as it was when a page was opened from it, for the way back. */
let kept: CardSearch | undefined;

function checkPrice(stok_kodu: string): void {
  // The code travels through codeToCheck, since the path carries none; it has to be there before
  // the page opens.
  codeToCheck.give(stok_kodu);
  navigate('/zpages/pelmor_satis/fiyatgor/fiyatgor/');
}

const printLabel = (stok_kodu: string) => scanbarcode_etiket_islem('', stok_kodu);

const stok: Screen = (page) => {
  const search = kept ?? newCardSearch();
  // Cleared at once, so a parked search serves one return and a later visit starts with a new one.
  kept = undefined;

  const stok_sec_menu = async (card: CardName) => {
    // With this integration type, picking a card does nothing.
    if (userNumber('entegrasyon_tipi') === ENTEGRASYON_TIP.MIKROV16) return;
    const choosing = () =>
      choose<(stok_kodu: string) => void>(
        [
          { icon: 'tag', text: ceviriGetir(texts.showPrice), answer: checkPrice },
          { icon: 'warehouse', text: ceviriGetir(texts.showQuantity), answer: checkPrice },
          { icon: 'print', text: ceviriGetir(labelTexts.printLabel), answer: printLabel },
          ...(userNumber('yetki_stok_karti_duzenle') === 1
            ? [{ icon: 'pen', text: ceviriGetir(texts.editCard), answer: editCard }]
            : []),
        ],
        `${card.stok_adi} ${ceviriGetir(texts.whatToDo)}`,
      );
    // The answer of the menu is itself the function to run, called below with the card's code.
    // Without an answer the list stays as it is.
    const open = await whileHeld(card, choosing);
    if (!open) return;
    // A label is printed without leaving the list.
    if (open !== printLabel) kept = list.left();
    open(card.stok_kodu);
  };
  const list = cardList(
    page,
    {
      // Searches just the one target that the list passes in.
      query: (text, target) => ({ text, targets: [target] }),
      pick: stok_sec_menu,
      empty: texts.noCards,
    },
    search,
  );

  const add = () => {
    // Parked before the page changes, as for the menu actions that leave the list.
    kept = list.left();
    onYeniStokEkleClicked();
  };
  const addButton = html`<button type="button" id="yeniStokEkle" class="link icon-only" aria-label=${ceviriGetir(texts.newCard)} @click=${add}>
    ${icon('plus')}
  </button>`;
  return () => html`
    ${navbar({
      title: ceviriGetir(texts.stocks),
      right: html`${userNumber('yetki_stok_karti_ekle') === 1 ? addButton : nothing}`,
    })}
    ${pullable(list.draw())}
  `;
};

export default stok;
