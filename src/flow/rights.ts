import { userNumber } from '../domain/user';
import { ceviriGetir } from '../languages';
import { showAlert } from '../ui/dialogs';
import { navigate } from '../ui/screen';
import type { BaseKind, Kind } from './kind';
import { texts } from './texts';

let mayMake = async (_kind: BaseKind): Promise<boolean> => true;

/** The main menu knows the rights to all kinds. */
export function guardStarts(isAllowed: typeof mayMake): void {
  mayMake = isAllowed;
}

/**
 * Call when a document begins: the page may have stood open since a download took away the right to it.
 * Then this says so and leads to the main menu.
 */
export async function hasLostRight(kind: BaseKind | Kind): Promise<boolean> {
  const own = 'start' in kind ? kind.start.right : undefined;
  if ((await mayMake(kind)) && (!own || userNumber(own) === 1)) return false;
  await showAlert(ceviriGetir(texts.rightLost));
  navigate('/workgroup/', { root: true });
  return true;
}
