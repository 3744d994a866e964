import { ceviriGetir } from '../../languages';
import { db } from '../../store/databases';
import { isDisputed, NEW_CUSTOMERS, unsentCards } from '../../store/queues/newCards';
import { refusedOf } from '../../store/queues/queue';
import { queues } from '../../store/queues/queues';
import { type Choice, choose } from '../../ui/choose';
import { navigate } from '../../ui/screen';
import { CARD_PAGES, showCard } from '../customers/cardForm';
import { editCard } from '../stock/cardPages';
import { texts } from './texts';

function openCustomer(cari_kodu: string): void {
  showCard(cari_kodu);
  navigate(`${CARD_PAGES}cari_duzenle/`);
}

/**
 * Leads to a new card or address that the server has refused. Documents wait for it, so whoever made it
 * may correct it, also without the right to edit cards and where no list shows it any more.
 */
export async function offerCorrections(): Promise<void> {
  const choices: Choice<() => void>[] = [];
  for (const card of await unsentCards()) {
    if (!(await isDisputed(db, card))) continue;
    const { of, code, record } = card;
    const [icon, open] = of === NEW_CUSTOMERS ? ['user-pen', openCustomer] : ['pen', editCard];
    choices.push({ icon, text: String(record[of.name]), note: code, answer: () => open(code) });
  }
  for (const { cari_kodu, adres } of await refusedOf(db, queues.newAddresses)) {
    const note = String(cari_kodu);
    choices.push({
      icon: 'map-location-dot',
      text: String(adres),
      note,
      answer: () => openCustomer(note),
    });
  }
  if (choices.length === 0) return;
  const open = await choose(choices, ceviriGetir(texts.correctCards));
  open?.();
}
