/*
 * Builds the Framework7 application on `#app` with one main view inside it, then hands both to the
 * screen module through which the rest of the program navigates. The routes come from the route
 * table, and the dialog and calendar texts are looked up while the options are built, so the
 * language must be set before `initScreenApp` runs. The start-up code calls it once storage,
 * language and user are ready, and navigates afterwards.
 */
import Actions from 'framework7/components/actions';
import Checkbox from 'framework7/components/checkbox';
import Dialog from 'framework7/components/dialog';
import Input from 'framework7/components/input';
import Panel from 'framework7/components/panel';
import Popover from 'framework7/components/popover';
import Popup from 'framework7/components/popup';
import Preloader from 'framework7/components/preloader';
import PullToRefresh from 'framework7/components/pull-to-refresh';
import Radio from 'framework7/components/radio';
import Sheet from 'framework7/components/sheet';
import Framework7 from 'framework7/lite';
import { application_name } from '../base/settings';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { setBackKey, setScreenApp } from '../ui/screen';
import { onBackKeyDown } from './backKey';
import { followPages, listenToBrowserBack } from './history';
import { frameworkRoutes } from './screens';
import { texts } from './texts';

// The lite build holds the core without these components, so they must be registered before the
// application is created.
Framework7.use([
  Actions,
  Checkbox,
  Dialog,
  Input,
  Panel,
  Popover,
  Popup,
  Preloader,
  PullToRefresh,
  Radio,
  Sheet,
]);

/** Creates the screen application and its one main view, in the chosen language. */
export function initScreenApp(): void {
  listenToBrowserBack();
  // Each calendar list is one text split at its commas, so a translation must keep the number and
  // order of the names.
  const app = new Framework7({
    el: '#app',
    name: application_name,
    theme: 'md',
    init: false,
    routes: frameworkRoutes(),
    panel: { swipe: false, backdrop: true },
    touch: { touchRipple: false },
    dialog: {
      title: application_name,
      buttonOk: ceviriGetir(words.ok),
      buttonCancel: ceviriGetir(words.cancel),
      passwordPlaceholder: ceviriGetir(words.password),
      preloaderTitle: ceviriGetir(texts.loading),
    },
    calendar: {
      monthNames: ceviriGetir(texts.months).split(','),
      monthNamesShort: ceviriGetir(texts.shortMonths).split(','),
      dayNames: ceviriGetir(texts.days).split(','),
      dayNamesShort: ceviriGetir(texts.shortDays).split(','),
      firstDay: 1,
    },
  } as ConstructorParameters<typeof Framework7>[0]);

  // It would derive its colours at each start; `theme.less` has them.
  Object.assign(app, { setColors() {} });
  // `init: false` leaves this call to us, which gives the time to put the empty `setColors` in
  // place first.
  app.init();

  const view = app.views.create('.view-main', {
    main: true,
    url: '/',
    browserHistory: false,
    preloadPreviousPage: false,
    iosSwipeBack: false,
    mdSwipeBack: false,
    iosDynamicNavbar: false,
    animate: false,
  } as never);
  // Needs the finished view: the route code compares an address with the current route of
  // `mainView`.
  setScreenApp(app, view);
  setBackKey(() => void onBackKeyDown());
  followPages();
}
