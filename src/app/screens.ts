import type { Router } from 'framework7/types';
import { html, render } from 'lit-html';
import { refreshApp } from '../base/restart';
import { ceviriGetir } from '../languages';
import { hasApplication, isReplaced } from '../platform/offline';
import { whenIdle } from '../platform/timers';
import { navbar } from '../ui/navbar';
import { mainView, type Page, type Screen } from '../ui/screen';
import { createSurface } from '../ui/surface';
import { covered } from '../ui/waiting';
import { ownBackKeys } from './backKey';
import { app_routes, modulePath, type Route } from './routes';
import { texts } from './texts';

type ScreenModule = { default: Screen };

// What stands beside a screen is named `texts.ts` or has a second dot: `welcome.texts.ts`, `satis.rows.ts`.
const modules = import.meta.glob<ScreenModule>([
  '../zpages/**/*.ts',
  '!../zpages/**/{texts,*.*}.ts',
]);

/** Stands in for a screen whose code could not be fetched. */
const failedScreen: Screen = () => () =>
  html`${navbar({ title: '' })}
    <div class="page-content">
      <div class="block block-strong inset">${ceviriGetir(texts.screenFailed)}</div>
    </div>`;

async function fetchScreen(route: Route): Promise<Screen | undefined> {
  const load = modules[modulePath(route)];
  if (!load && !route.screen) throw new Error(`No screen at ${route.path}`);
  return (await route.screen?.()) ?? (await load?.())?.default;
}

/** While nothing else is to do: the first tap on a screen is then answered as fast as the next. */
export async function fetchScreensAhead(): Promise<void> {
  if (!hasApplication()) return;
  for (const route of app_routes) {
    await whenIdle();
    // Whoever opens it will be told.
    await fetchScreen(route).catch(() => {});
  }
}

async function loadScreen(route: Route): Promise<Screen> {
  try {
    return (await fetchScreen(route)) ?? failedScreen;
  } catch (error) {
    console.error(error);
    // Until the application is kept on the device, a newer build takes this one's screens away.
    if (await isReplaced()) await refreshApp();
    return failedScreen;
  }
}

function build(route: Route, screen: Screen, params: Page['params']): HTMLElement {
  const el = document.createElement('div');
  el.className = route.popup ? 'popup popup-tablet-fullscreen' : 'page';
  if (route.page) el.dataset.name = route.page;
  const { surface, drawWith, shown, end } = createSurface(el);
  const onBackKey = (fn: () => unknown) => void ownBackKeys.set(el, fn);
  drawWith(screen({ ...surface, name: route.page ?? '', params, onBackKey }));

  const leave = () => {
    end();
    // Emptied at once, the page would keep the framework's listeners alive.
    queueMicrotask(() => render(null, el));
  };
  el.addEventListener(route.popup ? 'popup:closed' : 'page:beforeremove', leave, { once: true });
  // After the router has finished, so that the page may navigate on.
  el.addEventListener(route.popup ? 'popup:opened' : 'page:afterin', () => queueMicrotask(shown));
  // A second tap on the same link builds a page that is never shown, and would receive every scan too.
  setTimeout(() => {
    if (!el.isConnected) leave();
  });
  return el;
}

/** The route table in the form of the screen framework. */
export function frameworkRoutes(): Router.RouteParameters[] {
  return app_routes.map((route) => {
    const open = async ({ to, resolve, reject }: Router.RouteCallbackCtx) => {
      // On a slow line the code of a screen can take seconds, the first time.
      const screen = await covered(() => loadScreen(route), ceviriGetir(texts.loading));
      // The second tap on a link that opens a popup.
      if (route.popup && to.url === mainView.router.currentRoute.url) {
        reject();
        return;
      }
      const el = build(route, screen, to.params as Page['params']);
      resolve(route.popup ? { content: el } : { el });
    };
    const { path, name } = route;
    const named = name ? { path, name } : { path };
    return route.popup
      ? { ...named, popup: { async: open as unknown as Router.ModalRouteParameters['async'] } }
      : { ...named, async: open };
  });
}
