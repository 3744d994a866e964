import { type UserKey, userNumber } from '../domain/user';
import { ceviriGetir } from '../languages';
import { showAlert } from '../ui/dialogs';
import { navigate } from '../ui/screen';
import type { BaseKind } from './kind';
import { texts } from './texts';

/** Where something begins. */
interface Beginning {
  pages: Pick<BaseKind['pages'], 'list'>;
  start?: { right?: UserKey };
}

let mayMake = async (_: Pick<Beginning, 'pages'>): Promise<boolean> => true;

/** The main menu knows the rights to all kinds. */
export function guardStarts(isAllowed: typeof mayMake): void {
  mayMake = isAllowed;
}

/**
 * Call when a document begins: the page may have stood open since a download took away the right to it.
 * Then this says so and leads to the main menu.
 */
export async function hasLostRight({ pages, start }: Beginning): Promise<boolean> {
  const isAllowed = !start?.right || userNumber(start.right) === 1;
  if (isAllowed && (await mayMake({ pages }))) return false;
  await showAlert(ceviriGetir(texts.rightLost));
  navigate('/workgroup/', { root: true });
  return true;
}
