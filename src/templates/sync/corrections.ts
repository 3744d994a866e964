import { ceviriGetir } from '../../languages';
import { db } from '../../store/databases';
import { isDisputed, NEW_CUSTOMERS, unsentCards } from '../../store/queues/newCards';
import { choose } from '../../ui/choose';
import { navigate } from '../../ui/screen';
import { CARD_PAGES, showCard } from '../customers/cardForm';
import { editCard } from '../stock/cardPages';
import { texts } from './texts';

/**
 * Leads to a new card that the server has refused. Its documents wait for it, so whoever made it may
 * correct it, also without the right to edit cards and where no list shows it any more.
 */
export async function offerCorrections(): Promise<void> {
  const choices = [];
  for (const card of await unsentCards()) {
    if (!(await isDisputed(db, card))) continue;
    const { of, code, record } = card;
    const icon = of === NEW_CUSTOMERS ? 'user-pen' : 'pen';
    choices.push({ icon, text: String(record[of.name]), note: code, answer: card });
  }
  if (choices.length === 0) return;
  const card = await choose(choices, ceviriGetir(texts.correctCards));
  if (!card) return;
  if (card.of !== NEW_CUSTOMERS) return editCard(card.code);
  showCard(card.code);
  navigate(`${CARD_PAGES}cari_duzenle/`);
}
