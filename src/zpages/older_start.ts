import { startScreen } from '../flow/start';
import { olderKinds } from '../kinds/older/kinds';
import { navbar } from '../ui/navbar';
import type { Screen } from '../ui/screen';

/** The usual start page of a kind, leading to one of the older screens. */
const screen: Screen = (page) => {
  const kind = olderKinds.get(page.params.name ?? '');
  return kind ? startScreen(kind)(page) : () => navbar({ title: '' });
};

export default screen;
