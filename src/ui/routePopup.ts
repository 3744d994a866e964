import type { Popup } from 'framework7/types';
import type { Channel } from '../base/channel';
import { mainView, myApp, navigate } from './screen';
import { suspendWaits } from './waiting';

/**
 * Opens the popup of a route, whose page name is `name`, and resolves with the first thing published on
 * `answers`; with nothing when it closes before that.
 */
export function askRoutePopup<Answer>(
  path: string,
  name: string,
  answers: Channel<Answer>,
): Promise<Answer | undefined> {
  // A page that is leaving opens no popup.
  if (!mainView.router.allowPageChange) return Promise.resolve(undefined);
  return new Promise((resolve) => {
    const resumeWaits = suspendWaits();
    const end = (answer?: Answer) => {
      resumeWaits();
      answers.unsubscribe(end);
      myApp.off('popupClosed', onClosed);
      resolve(answer);
    };
    const onClosed = ({ el }: Popup.Popup) => {
      if (el.dataset.name === name) end();
    };
    answers.subscribe(end);
    myApp.on('popupClosed', onClosed);
    navigate(path);
  });
}
