/*
 * Holds the table of menu entries and draws from it the main menu with its two tabs. An entry
 * appears when the user's rights allow it; refused documents whose usual entry is not shown get an
 * entry of their own. The screen keeps counts of unsent and refused documents, renewed on each
 * showing and whenever the waiting documents change, and draws them as badges. Drawing the list
 * also queues drawMenu, which a script may have replaced, and a flag keeps that call from starting
 * the next drawing.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { replaceable } from '../base/replaceable';
import { HAS_DESK } from '../base/settings';
import type { O_EVRAK_TIPI } from '../domain/enums';
import { type UserKey, userNumber } from '../domain/user';
import type { BaseKind } from '../flow/kind';
import { setZiyaret } from '../flow/visit';
import { ceviriGetir, type Text } from '../languages';
import { words } from '../languages/words';
import { refusedTypes } from '../store/documents/waiting';
import {
  downloadState,
  isFirstDownloadDue,
  lacksFirstData,
  onDownloadState,
} from '../sync/download/download';
import { onWaitingChanged } from '../sync/upload/documentUpload';
import { announcedVersion, onNewVersion } from '../sync/version';
import { nothingListed } from '../templates/settings/listPage';
import {
  download,
  openWork,
  syncData,
  unsentInLists,
  unsentText,
} from '../templates/sync/syncMenu';
import { versionAlertClicked } from '../templates/sync/version';
import { icon } from '../ui/icon';
import { logo } from '../ui/logo';
import { type MenuTab, onTabSelected, selectedTab, selectTab } from '../ui/menuTab';
import { barButton, navbar } from '../ui/navbar';
import { myApp, navigate, type Screen } from '../ui/screen';
import { texts } from './workgroup.texts';
import './workgroup.less';

interface MenuEntry {
  id: string;
  tab: MenuTab;
  icon: string;
  text: Text;
  /** The path of its screen, or what it does in place of opening one. */
  target: string | (() => unknown);
  /** Shown when one of these rights has one of the values; 1 unless said otherwise. None: once there are data. */
  rights: readonly UserKey[];
  values?: readonly number[];
  /** Hidden when the user may work only through route visits. */
  freeOnly?: boolean;
  /** Leads to the documents that no upload run sends. */
  sendsItself?: boolean;
  /** It is there for documents that were refused, so many of which are not yet changed. */
  refused?: number;
}

/**
 * For entries that open with either value of their right. Entries without values open with 1
 * alone.
 */
const editors = [1, 2];
/**
 * The order matters: when no tab has been selected, the first one with an entry of the user's own
 * is shown.
 */
const TABS: readonly MenuTab[] = ['sales', 'depot'];

const open = ({ target }: MenuEntry): unknown =>
  typeof target === 'string' ? navigate(target) : target();

export const menu: readonly MenuEntry[] = [
  {
    id: 'ekran_satis_pazaryeri',
    tab: 'sales',
    icon: 'bag-shopping',
    text: 'Pazaryeri Satış',
    target: '/zpages/pelmor_depo/satispazaryeri/satispazaryerionline/',
    rights: ['yetki_pazaryeri_satis'],
    sendsItself: true,
  },
  {
    id: 'ekran_cari',
    tab: 'sales',
    icon: 'address-book',
    text: texts.customers,
    target: '/zpages/pelmor_satis/cari/cari/',
    rights: ['yetki_cari'],
    freeOnly: true,
  },
  {
    id: 'ekran_stok',
    tab: 'sales',
    icon: 'boxes-stacked',
    text: texts.products,
    target: '/zpages/pelmor_satis/stok/stok/',
    rights: ['yetki_stok'],
  },
  {
    id: 'ekran_rota',
    tab: 'sales',
    icon: 'route',
    text: texts.route,
    target: '/zpages/pelmor_satis/rota/rota/',
    rights: ['yetki_rota'],
    values: [1, 2, 3, 4],
  },
  {
    id: 'ekran_fiyat_gor',
    tab: 'sales',
    icon: 'magnifying-glass-dollar',
    text: texts.showPrice,
    target: '/zpages/pelmor_satis/fiyatgor/fiyatgor/',
    rights: ['yetki_fiyat_gor'],
  },
  {
    id: 'ekran_satis',
    tab: 'sales',
    icon: 'file-invoice',
    text: words.sale,
    target: '/zpages/pelmor_satis/satis/satissecim/',
    rights: ['yetki_satis'],
    values: editors,
    freeOnly: true,
  },
  {
    id: 'ekran_tahsilatlisatis',
    tab: 'sales',
    icon: 'file-invoice-dollar',
    text: 'Tahsilatlı Satış',
    target: '/zpages/pelmor_satis/tahsilatlisatis/tahsilatlisatissecim/',
    rights: ['yetki_tahsilatli_satis'],
    values: editors,
    freeOnly: true,
  },
  {
    id: 'ekran_satisplanli',
    tab: 'sales',
    icon: 'clipboard-check',
    text: texts.plannedSales,
    target: '/zpages/pelmor_depo/satisplanli/satisplanlionline/',
    rights: ['yetki_planli_satis'],
  },
  {
    id: 'ekran_siparis',
    tab: 'sales',
    icon: 'cart-shopping',
    text: texts.order,
    target: '/zpages/pelmor_satis/firmasiparis/firmasiparissecim/',
    rights: ['yetki_siparis'],
    values: editors,
    freeOnly: true,
  },
  {
    id: 'ekran_teklif',
    tab: 'sales',
    icon: 'file-signature',
    text: 'Teklif',
    target: '/zpages/pelmor_satis/teklif/teklifsecim/',
    rights: ['yetki_teklif'],
    values: editors,
  },
  {
    id: 'ekran_tahsilat',
    tab: 'sales',
    icon: 'hand-holding-dollar',
    text: words.receipt,
    target: '/zpages/pelmor_satis/tahsilat/tahsilatsecim/',
    rights: ['yetki_tahsilat'],
    freeOnly: true,
  },
  {
    id: 'ekran_tediye',
    tab: 'sales',
    icon: 'money-bill-transfer',
    text: words.paying,
    target: '/zpages/pelmor_satis/tediye/tediyesecim/',
    rights: ['yetki_tediye'],
    freeOnly: true,
  },
  {
    id: 'ekran_gunluk_ozet',
    tab: 'sales',
    icon: 'calendar-day',
    text: texts.dailySummary,
    // A function because the summary is shown in place of opening a screen. Its module is loaded
    // on the tap, and entryTo passes over this entry since it has no path.
    target: async () => (await import('../templates/reports/dailySummary')).gunlukOzetGoster(),
    rights: ['yetki_gunluk_ozet'],
  },
  {
    id: 'ekran_birim_stok',
    tab: 'sales',
    icon: 'chart-column',
    text: texts.quantityReport,
    target: '/zpages/raporlar/BirimStokRaporu/birimStokRaporu/',
    rights: ['yetki_stok_miktar_rapor'],
  },
  {
    id: 'ekran_satis_sarti',
    tab: 'sales',
    icon: 'percent',
    text: texts.termReport,
    target: '/zpages/raporlar/satis_sartlari_raporu/cariSatisSartlari/',
    rights: ['yetki_satis_sartlari_rapor'],
  },
  {
    id: 'ekran_musteri_bazli_gun_sonu',
    tab: 'sales',
    icon: 'moon',
    text: texts.endOfDayReport,
    target: '/zpages/raporlar/musteri_bazli_gun_sonu_raporu/musteri_bazli_gun_sonu_raporu/',
    rights: ['yetki_musteri_bazli_gun_sonu_rapor'],
  },
  {
    id: 'ekran_etiket',
    tab: 'depot',
    icon: 'tags',
    text: texts.labelPrinting,
    target: '/zpages/etiket/etiket/',
    rights: ['yetki_etiket'],
  },
  {
    id: 'ekran_deposayim',
    tab: 'depot',
    icon: 'list-check',
    text: texts.warehouseCount,
    target: '/zpages/deposayim/deposayimislem/',
    rights: ['yetki_depo_sayim'],
  },
  {
    id: 'ekran_sarfevrak',
    tab: 'depot',
    icon: 'box-open',
    text: 'Sarf Evrak',
    target: '/zpages/pelmor_depo/sarfevrak/sarfevrakislem/',
    rights: ['yetki_sarfevrak'],
  },
  {
    id: 'ekran_malkabulplansiz',
    tab: 'depot',
    icon: 'truck-ramp-box',
    text: texts.unplannedReceipt,
    target: '/zpages/pelmor_depo/malkabulplansiz/malkabulplansizsecim/',
    rights: ['yetki_plansiz_malkabul'],
  },
  {
    id: 'ekran_malkabulplanli',
    tab: 'depot',
    icon: 'dolly',
    text: texts.plannedReceipt,
    target: '/zpages/pelmor_depo/malkabulplanli/malkabulplanlionline/',
    rights: ['yetki_planli_malkabul'],
  },
  {
    id: 'ekran_sube_siparis',
    tab: 'depot',
    icon: 'store',
    text: texts.branchOrder,
    target: '/zpages/pelmor_depo/subesiparis/subesiparissecim/',
    rights: ['yetki_sube_siparis'],
    values: editors,
  },
  {
    id: 'ekran_satinalma_siparis',
    tab: 'depot',
    icon: 'cart-flatbed',
    text: texts.purchaseOrders,
    target: '/zpages/pelmor_depo/satinalmasiparis/satinalmasiparissecim/',
    rights: ['yetki_satinalma_siparis'],
  },
  {
    id: 'ekran_deposevkplanli',
    tab: 'depot',
    icon: 'truck-fast',
    text: texts.plannedTransfer,
    target: '/zpages/pelmor_depo/deposevkplanli/deposevkplanlionline/',
    rights: ['yetki_planli_deposevk'],
  },
  {
    id: 'ekran_deposevkteslim',
    tab: 'depot',
    icon: 'handshake',
    text: texts.branchDelivery,
    target: '/zpages/pelmor_depo/deposevkteslim/deposevkteslim/',
    rights: ['yetki_deposevk_teslim'],
  },
  {
    id: 'ekran_kontrolsayim',
    tab: 'depot',
    icon: 'clipboard-list',
    text: texts.controlCount,
    target: '/zpages/pelmor_depo/evrakkontrol/evrakkontrol/',
    rights: ['yetki_kontrol_sayim'],
  },
  {
    id: 'ekran_deposevk',
    tab: 'depot',
    icon: 'truck-moving',
    text: texts.transfer,
    target: '/zpages/deposevk/deposevk/',
    rights: ['yetki_arac_yukleme', 'yetki_arac_bosaltma', 'yetki_plansiz_deposevk'],
  },
  {
    id: 'ekran_birim_barkod',
    tab: 'depot',
    icon: 'barcode',
    text: texts.unitBarcode,
    target: '/zpages/barkod_tanit/barkod_tanit/',
    rights: ['yetki_birim_barkod'],
  },
  ...(HAS_DESK
    ? [
        {
          id: 'ekran_hava_alani',
          tab: 'sales' as const,
          icon: 'plane-departure',
          text: words.vehicleDesk,
          target: '/zpages/hava_alani/arac/',
          rights: [],
        },
      ]
    : []),
];

/**
 * One matching right is enough. With yetki_satis at 2 the sale entry is shown, as its values are 1
 * and 2, while yetki_cari at 2 does not show the customers, as the default is 1. An entry without
 * rights waits until the first download is no longer due.
 */
const hasRight = ({ rights, values = [1] }: MenuEntry): boolean =>
  rights.length === 0
    ? !isFirstDownloadDue()
    : rights.some((right) => values.includes(userNumber(right)));

/** The entries that the signed-in user has the rights for. */
export function anamenuyetkileri(): MenuEntry[] {
  // These two values of the route right take away the entries marked freeOnly, even where their
  // own right is given: with yetki_rota at 2 and yetki_cari at 1 the customers are hidden, while
  // the products stay. The route entry itself accepts both values.
  const routeOnly = [2, 3].includes(userNumber('yetki_rota'));
  return menu.filter((entry) => hasRight(entry) && !(entry.freeOnly && routeOnly));
}

/** The entry that leads into the folder of this page. */
function entryTo(page: string): MenuEntry | undefined {
  // Cuts off the last part of the path: /zpages/deposevk/deposevk/ becomes /zpages/deposevk/. The
  // closing slash stays, so that a folder whose name merely begins the same, such as
  // deposevkplanli, does not match.
  const folder = page.replace(/[^/]+\/$/, '');
  // The first match in menu order wins, so two entries in one folder would both be answered with
  // the earlier one.
  return menu.find(({ target }) => typeof target === 'string' && target.startsWith(folder));
}

/** Whether the user has the right to the entry that leads into the folder of this page, if there is one. */
export function hasRightTo(page: string): boolean {
  // A page that no entry leads to is open to everybody. Only the rights count here, not freeOnly,
  // so a user bound to route visits still passes for pages whose entries the menu hides from him.
  const entry = entryTo(page);
  return !entry || hasRight(entry);
}

/**
 * Finds no kind until leadToKinds puts a lookup in its place; until then refused documents get no
 * entries. The lookup is handed in from outside, so this module needs only the type of a kind.
 */
let findKind = async (_tip: O_EVRAK_TIPI): Promise<BaseKind | undefined> => undefined;
export function leadToKinds(find: typeof findKind): void {
  findKind = find;
}

interface RefusedDocuments {
  kind: BaseKind;
  refused: number;
}

/**
 * Looks up the kinds of all refused types at the same time and keeps their order. A type without a
 * known kind is dropped, since there would be no list page to lead to.
 */
async function refusedDocuments(): Promise<RefusedDocuments[]> {
  const types = await refusedTypes();
  const found = await Promise.all(
    types.map(async ({ tip, refused }) => ({ kind: await findKind(tip), refused })),
  );
  // flatMap takes a plain object as one element and an empty array as none, so this maps and
  // filters in one step.
  return found.flatMap(({ kind, refused }) => (kind ? { kind, refused } : []));
}

/** Refused documents can be corrected for as long as they exist, also where nobody may make new ones. */
function entriesOfRefused(documents: readonly RefusedDocuments[], shown: readonly MenuEntry[]) {
  return documents.flatMap(({ kind, refused }): MenuEntry[] => {
    // The entry whose folder holds the kind's list page. It lends its icon and its tab, so that
    // the refused documents appear where the user would look for that kind.
    const usual = entryTo(kind.pages.list);
    // Compares by identity, which works because the shown entries are the very objects of the menu
    // table. If the usual entry is there, the documents can be reached through it and a second one
    // would only repeat it.
    if (usual && shown.includes(usual)) return [];
    // The fallbacks apply when no menu entry leads to the kind.
    const { icon: sign = 'file-lines', tab = 'depot' } = usual ?? {};
    const { title: text, pages, stored } = kind;
    // Built after the rights have been checked and never passed through hasRight, so the empty
    // rights do not hide it. The id also serves as the key in repeat and must differ between
    // kinds.
    return [
      {
        id: `refused-${stored.uploadStep}`,
        tab,
        icon: sign,
        text,
        target: pages.list,
        rights: [],
        refused,
      },
    ];
  });
}

/** After a sign-in whose first download has failed there are no rights yet, and so the tab is empty. */
const firstStep = (): TemplateResult => html`
  <div class="block">
    <button type="button" class="button button-fill button-large" @click=${download}>
      ${icon('cloud-arrow-down')}&nbsp;${ceviriGetir(words.downloadData)}
    </button>
  </div>
`;

/**
 * True only while followDrawing runs. It tells a call of drawMenu that follows a drawing from one
 * that asks for a drawing.
 */
let isFollowing = false;

/** Draws the menu anew. What a script puts in its place follows every drawing, and may change what is shown. */
export const drawMenu = replaceable((): void => {
  // Publishing makes the screen redraw, and a redraw of the list queues followDrawing again.
  // Without this check the two would call each other without end.
  if (!isFollowing) onTabSelected.publish();
});

function followDrawing(): void {
  isFollowing = true;
  // If a replacement throws, the flag must still be reset; otherwise later calls of drawMenu would
  // no longer redraw anything.
  try {
    drawMenu();
  } finally {
    isFollowing = false;
  }
}

const workgroup: Screen = (page) => {
  // Serves a change of tab as well as drawMenu, which publishes the same event to have the menu
  // drawn.
  onTabSelected.subscribe(page.redraw, page.signal);
  onNewVersion.subscribe(page.redraw, page.signal);
  // A download can bring other rights, and the first one brings them all.
  onDownloadState.subscribe(page.redraw, page.signal);
  // The total, for the sync button. inLists holds the part shown at entries that send their
  // documents themselves. Both are replaced as whole objects on each count, so they can share the
  // zeros at the start.
  let unsent = { waiting: 0, refused: 0 };
  let inLists = unsent;
  let refused: RefusedDocuments[] = [];
  const count = async () => {
    // All three are assigned together and drawn once, so the badges do not change one after
    // another. If one of the counts fails, all keep their former values.
    [unsent, inLists, refused] = await Promise.all([
      openWork(),
      unsentInLists(),
      refusedDocuments(),
    ]);
    page.redraw();
  };
  // Runs on each showing, because documents may have been made, corrected or sent on other screens
  // in the meantime.
  page.onShow(count);
  // No route lies behind this page, which would end a visit.
  page.onShow(() => setZiyaret(undefined));
  // Nobody awaits this count, so a failure is logged here instead of ending as an unhandled
  // rejection.
  onWaitingChanged.subscribe(() => void count().catch(console.error), page.signal);
  const badge = (number: number, look: string) =>
    number > 0 ? html`<b class=${`mark ${look}`} aria-hidden="true">${number}</b>` : nothing;
  // The badges are hidden from screen readers, where a bare number would say little; the sentence
  // next to them carries the same news in words.
  const marks = (documents: typeof unsent) => html`
    <span class="unsent">${badge(documents.waiting, 'orange')}${badge(documents.refused, 'red')}</span>
    <span class="unseen">${unsentText(documents)}</span>
  `;
  // An entry for refused documents shows its own number and nothing as waiting; an entry that
  // sends its documents itself shows the count from the lists. Others show no marks. The refused
  // in this parameter is the entry's number, not the array of the same name outside.
  const newsOf = ({ sendsItself, refused = 0 }: MenuEntry) =>
    sendsItself || refused > 0 ? marks(refused > 0 ? { waiting: 0, refused } : inLists) : nothing;
  const entry = (given: MenuEntry): TemplateResult => html`
    <button type="button" class="menu-entry" id=${given.id} @click=${() => open(given)}>
      ${icon(given.icon)}<span>${ceviriGetir(given.text)}</span>${newsOf(given)}
    </button>
  `;
  // With a tab it acts as a toggle, whose pressed state follows tabInView and so is right even
  // before the user has chosen a tab. Without one, as for sync and mail, aria-pressed is left off
  // altogether.
  const item = (
    sign: string,
    text: string,
    act: () => unknown,
    { tab, news }: { tab?: MenuTab; news?: TemplateResult } = {},
  ): TemplateResult => html`
    <button
      type="button"
      class=${`bottom-item${tab && tab === tabInView() ? ' selected' : ''}`}
      aria-pressed=${tab ? String(tab === tabInView()) : nothing}
      @click=${act}
    >
      ${icon(sign)}<span>${text}</span>${news}
    </button>
  `;
  const allowed = () => {
    const usual = anamenuyetkileri();
    // Refused documents come first, so that they stand above the usual entries of their tab.
    return [...entriesOfRefused(refused, usual), ...usual];
  };
  /** What everybody has says nothing of where this user works. */
  const isOwn = ({ rights, refused }: MenuEntry) => rights.length > 0 || refused !== undefined;
  // Decides which tab is shown: the user's choice if there is one, the sales tab while the first
  // download is due, and otherwise the first tab with an entry of his own. A user whose only right
  // is yetki_etiket at 1 thus starts in the depot tab.
  const tabInView = (): MenuTab => {
    // The rights that are there before the first download are nobody's.
    if (selectedTab || isFirstDownloadDue()) return selectedTab ?? 'sales';
    // Entries without rights are left out, or the vehicle desk in the sales tab would draw
    // everybody there. Refused documents have no rights either but do belong to this user, so they
    // count.
    const own = allowed().filter(isOwn);
    return TABS.find((tab) => own.some((it) => it.tab === tab)) ?? 'sales';
  };
  const entries = () => {
    const shown = allowed().filter(({ tab }) => tab === tabInView());
    // While a download runs the empty list is drawn without a message, since the rights may be
    // about to arrive.
    if (shown.length === 0 && !downloadState.running) {
      // Only when the first data are there does an empty tab mean that nothing is allowed; before
      // that the user is offered the download.
      const isKnown = !isFirstDownloadDue() && !lacksFirstData();
      return isKnown ? nothingListed(ceviriGetir(texts.nothingAllowed)) : firstStep();
    }
    // Put off until the current code has finished, because the template returned below is not in
    // the page yet. A replacement of drawMenu then finds the entries in place.
    queueMicrotask(followDrawing);
    return html`<div class="menu-entries">${repeat(shown, ({ id }) => id, entry)}</div>`;
  };
  return () => html`
    ${navbar({
      title: logo(),
      left: barButton('bars', 'Menü', () => myApp.panel.open('left')),
      right: announcedVersion()
        ? html`<button
            type="button"
            class="link icon-only version-bell"
            aria-label=${ceviriGetir(texts.newVersion)}
            @click=${versionAlertClicked}
          >
            ${icon('bell')}
          </button>`
        : html``,
    })}
    <div class="toolbar toolbar-bottom bottom-bar">
      <div class="toolbar-inner">
        ${item('store', ceviriGetir(words.sale), () => selectTab('sales'), { tab: 'sales' })}
        ${item('warehouse', ceviriGetir(words.warehouse), () => selectTab('depot'), { tab: 'depot' })}
        ${item('rotate', ceviriGetir(texts.sendReceive), syncData, {
          news: marks(unsent),
        })}
        ${
          userNumber('yetki_mail_gonder') === 1
            ? item('envelope', 'Mail Gönder', () => navigate('/zpages/mail/mail/'))
            : nothing
        }
      </div>
    </div>
    <div class="page-content main-menu">${entries()}</div>
  `;
};

export default workgroup;
