import { mainView, pressBack } from '../ui/screen';

// The browser's history mirrors the pages of the main view, with one entry below the first page. A
// step back in it is a press of the back key: the policy decides what happens, and afterwards the
// history is brought to where the pages are. So an address never disagrees with what is shown.

let entry = 0;
/** Target of a history step of our own; the browser reports it like one of the user's. */
let expected: number | undefined;

const depth = (): number => mainView.router.history.length;

/** Brings the browser's history to the number of pages. */
function follow(): void {
  if (expected !== undefined) return;
  const target = depth();
  if (target < entry) {
    expected = target;
    history.go(target - entry);
    return;
  }
  while (entry < target) {
    entry += 1;
    history.pushState({ entry }, '');
  }
}

/** Must listen before the screen framework does. */
export function listenToBrowserBack(): void {
  history.replaceState({ entry: 0 }, '');
  addEventListener('popstate', (event) => {
    event.stopImmediatePropagation();
    const arrived = (event.state as { entry?: number } | null)?.entry ?? 0;
    const wasPress = expected === undefined && arrived < entry;
    const stays = expected ?? entry;
    expected = undefined;
    entry = arrived;
    if (wasPress) {
      // Back to the page in view first: the policy may keep it, or leave it later.
      expected = stays;
      history.go(stays - arrived);
      pressBack();
      return;
    }
    follow();
  });
}

export function followPages(): void {
  mainView.router.on('routeChanged', follow);
  follow();
}
