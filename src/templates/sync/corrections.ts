import { ceviriGetir } from '../../languages';
import { whileHeld } from '../../store/cards/following';
import { registers } from '../../store/cards/registers';
import { db } from '../../store/databases';
import { type QueueRecord, refusedOf } from '../../store/queues/queue';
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

/** What may be refused, the member that names it, and where it is corrected. */
const CORRECTED = [
  [queues.newCustomers, registers.customers, 'user-pen', openCustomer],
  [queues.newItems, registers.items, 'pen', editCard],
  [
    queues.newAddresses,
    { ...registers.addresses, code: 'cari_kodu' },
    'map-location-dot',
    openCustomer,
  ],
] as const;

/**
 * Leads to a new card or address that the server has refused. Documents wait for it, so whoever made it
 * may correct it, also without the right to edit cards and where no list shows it any more.
 */
export async function offerCorrections(): Promise<void> {
  const choices: Choice<() => void>[] = [];
  const records: QueueRecord[] = [];
  for (const [queue, { name, code }, icon, open] of CORRECTED) {
    for (const record of await refusedOf(db, queue)) {
      records.push(record);
      choices.push({
        ...{ icon, text: String(record[name]), note: String(record[code]) },
        answer: () => open(String(record[code])),
      });
    }
  }
  if (choices.length === 0) return;
  const open = await whileHeld(records, () => choose(choices, ceviriGetir(texts.correctCards)));
  open?.();
}
