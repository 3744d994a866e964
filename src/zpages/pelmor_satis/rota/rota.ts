/*
 * Shows today's route as a list of visits, and opens a menu for the one tapped. The list is read
 * at the start, after a download, on a new day and after a visit is closed. Starting a document
 * from the menu records the visit with setZiyaret before the page opens, which ties the two
 * together. On a strict route the menu also offers to complete or skip the visit.
 */
import { html, nothing } from 'lit-html';
import { MAP_SERVICE } from '../../../base/settings';
import { GLOBAL_EVENTS } from '../../../domain/events';
import { setZiyaret } from '../../../flow/visit';
import { ceviriGetir } from '../../../languages';
import { openDirections } from '../../../platform/location';
import { onNewDay } from '../../../platform/tab';
import { followCards } from '../../../store/cards/following';
import {
  isRouteStrict,
  rotaTamamla,
  todaysVisits,
  type Visit,
} from '../../../store/customers/route';
import {
  accountActions,
  type CustomerAction,
  chooseAction,
  documentActions,
} from '../../../templates/customers/actions';
import { texts } from '../../../templates/customers/texts';
import { askConfirm, dbErrorHandler } from '../../../ui/dialogs';
import { oneAtATime } from '../../../ui/guard';
import { icon } from '../../../ui/icon';
import { navbar } from '../../../ui/navbar';
import { pullable } from '../../../ui/pullable';
import { navigate, type Screen } from '../../../ui/screen';
import { covered } from '../../../ui/waiting';
import './rota.less';

/**
 * Offered when the customer has been visited; otherwise SKIP takes its place, with a question that
 * says nothing was done there.
 */
const COMPLETE = {
  icon: 'flag-checkered',
  text: 'Rota Tamamla',
  question:
    'Rota tamamlandıktan sonra kilitlenecek ve sıradaki rotaya geçilecektir. Rotayı tamamlamak istediğinizden emin misiniz?',
};
const SKIP = {
  icon: 'forward-step',
  text: 'Rota Geç',
  question:
    'Bu cari üzerinde henüz hiçbir işlem yapılmamıştır. İşlem yapmaksızın rotayı geçmek istediğinizden emin misiniz?',
};

const rota: Screen = (page) => {
  // Drops the visit of an earlier document, so that coming back to the route starts with none
  // chosen.
  setZiyaret(undefined);
  let visits: Visit[] | undefined;
  followCards(() => visits, page.signal);

  const db_rota_listesi = async () => {
    // A failed reading reports the error and keeps the list in view. If the first one fails,
    // visits stays undefined, so the page doesn't say that there is no route.
    visits = await todaysVisits().catch((error: unknown) => {
      void dbErrorHandler(error);
      return visits;
    });
    page.redraw();
  };
  void db_rota_listesi();
  GLOBAL_EVENTS.onDownloadComplete.subscribe(() => void db_rota_listesi(), page.signal);
  onNewDay(() => void db_rota_listesi(), page.signal);

  const closing = ({ id, isVisited }: Visit): CustomerAction => {
    // The question is split off for the confirmation, which leaves the icon and text as the menu
    // entry.
    const { question, ...entry } = isVisited ? COMPLETE : SKIP;
    const run = async () => {
      if (!(await askConfirm(question))) return;
      // The new list is read inside covered, so the wait lasts until the closed visit and the next
      // one are up to date.
      await covered(() => rotaTamamla(id).then(db_rota_listesi)).catch(dbErrorHandler);
    };
    return { ...entry, run };
  };

  const carisecrota = oneAtATime((visit: Visit) => {
    const { adres } = visit;
    const directions = {
      icon: 'map-location-dot',
      text: 'Haritada Göster',
      run: () => openDirections(MAP_SERVICE, adres),
    };
    // The visit is set before navigating, because the page that opens may need it from its start.
    // Just its id, customer and address keys are passed on.
    const start = (path: string) => {
      const { id, cari_kodu, adres_no, cari_adres_id } = visit;
      setZiyaret({ id, cari_kodu, adres_no, cari_adres_id });
      navigate(path);
    };
    // Closing comes first, and just on a strict route. Directions are left out for a visit without
    // an address, since there would be nothing to look for on the map.
    return chooseAction(visit, [
      ...(isRouteStrict() ? [closing(visit)] : []),
      ...accountActions(visit),
      ...(adres ? [directions] : []),
      ...documentActions(start, { onRoute: true }),
    ]);
  });

  // A visit that isn't enabled can't be tapped, so its menu stays out of reach. An open visit
  // shows its place in the route, such as "3-", and a closed one a check mark.
  const drawVisit = (visit: Visit) => html`<li>
    <button type="button" class="visit" ?disabled=${!visit.isEnabled} @click=${() => carisecrota(visit)}>
      <span class="place">${visit.isClosed ? icon('circle-check') : `${visit.position}-`}</span>
      <span>
        <b>(${visit.cari_kodu}) ${visit.cari_adi}</b>
        <span class="quiet">${ceviriGetir(texts.address)}: ${visit.adres}</span>
      </span>
    </button>
  </li>`;

  return () => html`
    ${navbar({ title: ceviriGetir(texts.route) })}
    ${pullable(html`
      <div class="list list-strong" id="rotalistesi">
        <ul>
          ${visits?.map(drawVisit)}
          ${visits?.length === 0 ? html`<li class="no-rows">${ceviriGetir(texts.noRoute)}</li>` : nothing}
        </ul>
      </div>
    `)}
  `;
};

export default rota;
