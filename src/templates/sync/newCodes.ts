/*
 * Tells the user in one alert which of his new cards now go by another code. An event about
 * recoded cards is cut down to the new ones, held back until `downloadEnded` resolves, and then
 * turned into a block of text for each card.
 */
import { ceviriGetir } from '../../languages';
import { onCardsRecoded } from '../../store/cards/following';
import type { Recoded } from '../../store/cards/recoding';
import { type Register, registers } from '../../store/cards/registers';
import { db } from '../../store/databases';
import { table } from '../../store/tables';
import { downloadEnded } from '../../sync/download/download';
import { showAlert } from '../../ui/dialogs';
import { texts } from './texts';

/** Tells whoever has made a card that it goes by another code than the one he knows. */
export function watchNewCodes(): void {
  onCardsRecoded.subscribe((recoded) => void tell(recoded).catch(console.error));
}

async function tell({ register, recodings }: Recoded): Promise<void> {
  const own = recodings.filter(({ isNew }) => isNew);
  // Addresses are left out, and so is an event without new cards: neither leads to an alert.
  if (own.length === 0 || register === 'addresses') return;
  await downloadEnded();
  const { table: name, code, name: column }: Register = registers[register];
  const lines = [];
  for (const { from, to } of own) {
    // The name is looked up by `to`, the new code. If no row has it, the name stays empty and the
    // codes are still shown.
    const card = await db.row<{ name: string }>(
      `SELECT ${column} AS name FROM ${table(name)} WHERE ${code} = ?`,
      [to],
    );
    lines.push(`${card?.name ?? ''}\n${from} → ${to}`);
  }
  await showAlert([ceviriGetir(texts.newCodes), ...lines].join('\n\n'), undefined, {
    unasked: true,
  });
}
