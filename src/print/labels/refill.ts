import type { QueuedLabel } from '../../store/documents/labelQueueBackup';
import { labelGroups } from '../printers/bindings';
import { labelTarget } from '../transports/send';
import { expandLabel } from './expand';
import { designsOf } from './groups';
import { labelValues } from './lookup';

/**
 * The label as it would be made now, for the printer that its group has now. Prices change while labels
 * wait, and an old one must not reach the shelf.
 */
export async function refill(item: QueuedLabel): Promise<QueuedLabel> {
  if (!item.origin) return item;
  const { grup_adi, choice, ...request } = item.origin;
  // It belongs to no document, whichever is open by now.
  const values = { ...(await labelValues({ ...request, depo: item.depo })), evrak: undefined };
  const { data } = await expandLabel(values, await designsOf(grup_adi), choice);
  const printer = labelGroups.printer(grup_adi);
  return { ...item, data, ...(printer && labelTarget(printer)) };
}
