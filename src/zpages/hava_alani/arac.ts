/*
 * Runs the airport desk, where a vehicle and then a staff badge are scanned to hand a vehicle out
 * or take it back, and where vehicles are locked and unlocked for maintenance. What the checks
 * found is held in `desk`, the typed texts and the checked staff in `form`; both are module state
 * and have to be reset together. Enter, the scanner and the buttons all work through `step`, which
 * afterwards moves the focus on and sends the desk records. Vehicles with unsent records are
 * listed in a notice.
 */
import { html, nothing } from 'lit-html';
import { listenForBarcodes } from '../../entry/scan/barcodes';
import { hasRememberedPrint, son_evrak_yazdir } from '../../flow/print';
import { texts as flowTexts } from '../../flow/texts';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { connectionType } from '../../platform/device';
import { findVehicle } from '../../store/airport';
import { sendDeskRecords, unsentVehicles } from '../../sync/upload/deskUpload';
import { actionBar } from '../../ui/actionBar';
import { dbErrorHandler } from '../../ui/dialogs';
import { formFields, textField } from '../../ui/fields';
import { heading } from '../../ui/formPage';
import { oneAtATime } from '../../ui/guard';
import { barButton, navbar } from '../../ui/navbar';
import { navigate, type Screen } from '../../ui/screen';
import { tabs } from '../../ui/tabs';
import { covered, isUncovered } from '../../ui/waiting';
import {
  aracBarkoduKontrol,
  clearDesk,
  desk,
  type Mode,
  personelBarkoduKontrol,
  refuse,
} from './desk.checks';
import { aracBakimUpdate, aracTeslimAl } from './desk.returns';
import { texts as refusals } from './desk.texts';
import { texts } from './texts';

type Tab = Mode | 'maintenance';

const TABS = ['handOut', 'takeBack', 'maintenance'] as const;
/**
 * Gives the fields of each tab ids of their own. `onEnter` tells the two fields apart by the start
 * of the id, so the vehicle's has to keep beginning with `arac`.
 */
const SUFFIX = { handOut: '', takeBack: '_giris', maintenance: '_bakim' };

const blank = (tab: Tab) => ({
  tab,
  vehicle: '',
  badge: '',
  staff: undefined as string | undefined,
});

/** Outlives the page, like the hire: the buyer's page leads back here. */
let form = blank('handOut');

/**
 * Either of the two being set counts as a vehicle at the desk. The steps below go by this and not
 * by the typed text, which may still be unchecked.
 */
const atDesk = () => desk.glb_firma_siparis ?? desk.glb_satisplanli;

/** Where a vehicle and a badge are scanned, in this order. */
const screen: Screen = (page) => {
  // With nothing at the desk, texts left over from an earlier visit are dropped.
  if (!atDesk()) form = blank('handOut');

  const wantsBadge = () => atDesk() !== undefined && form.staff === undefined;
  // The redraw comes first, because the badge field is locked until a vehicle is at the desk. Once
  // the staff is known, neither field takes the focus. The inputs are told apart by their order on
  // the page, vehicle first.
  const focus = () => {
    page.redraw();
    const [vehicle, badge] = page.el.querySelectorAll('input');
    if (form.staff === undefined) (wantsBadge() ? badge : vehicle)?.focus();
  };
  let unsent: readonly string[] = [];
  // The list is read after sending, so it holds what is still left. If sending fails, the earlier
  // list stays.
  const send = async () => {
    await sendDeskRecords();
    unsent = await unsentVehicles();
    page.redraw();
  };
  // Work that ends with nothing at the desk, such as a vehicle check without a result, also
  // empties the form but keeps the tab. An error is shown first, and the steps after it run all
  // the same.
  const step = oneAtATime(async (work: () => Promise<unknown>) => {
    await work().catch(dbErrorHandler);
    if (!atDesk()) form = blank(form.tab);
    focus();
    // Nobody has to wait for it.
    send().catch(console.error);
  });
  const show = (tab: Tab) => {
    clearDesk();
    form = blank(tab);
    focus();
  };

  const checkVehicle = async () => {
    const { tab, vehicle } = form;
    // Checking a vehicle starts over: a badge and staff from before are dropped, since they
    // belonged to the earlier vehicle.
    form = { ...blank(tab), vehicle };
    if (tab !== 'maintenance') await aracBarkoduKontrol(tab, vehicle.trim());
  };
  const checkBadge = async () => {
    const staff = await personelBarkoduKontrol(form.badge.trim());
    // `false` empties the field for another try. Other answers are kept as the staff, and
    // undefined among them leaves the badge still wanted, with its text in place.
    if (staff === false) form.badge = '';
    else form.staff = staff;
  };
  /** What was typed and not checked with Enter is checked first. */
  const afterChecks = (goOn: () => Promise<unknown>) => async () => {
    // A vehicle check ends the action, because the badge comes next, whereas an accepted badge
    // lets it go on. So the first press checks a typed vehicle, and after the badge is typed the
    // second press checks that and continues.
    if (!atDesk() && form.vehicle.trim()) return checkVehicle();
    if (wantsBadge() && form.badge.trim()) {
      await checkBadge();
      if (form.staff === undefined) return;
    }
    await goOn();
  };
  const check = (isBadge: boolean) => {
    if (isBadge) return step(checkBadge);
    // In the maintenance tab Enter and scans start no check; the lock buttons look the vehicle up
    // themselves.
    return form.tab !== 'maintenance' && form.vehicle.trim() ? step(checkVehicle) : undefined;
  };
  const onEnter = ({ key, target }: KeyboardEvent) => {
    if (key !== 'Enter' || !(target instanceof HTMLInputElement) || !isUncovered()) return;
    void check(!target.id.startsWith('arac'));
  };
  listenForBarcodes(page.signal, (barkod) => {
    // A scan is dropped while something covers the page or a step is running, since until then it
    // is not settled which field comes next.
    if (!isUncovered() || step.running) return;
    const isBadge = wantsBadge();
    form[isBadge ? 'badge' : 'vehicle'] = barkod;
    page.redraw();
    void check(isBadge);
  });

  const cariEkraninaGec = async () => {
    // The conditions are tested in this order and the first that fails gives the message. A
    // vehicle held just in `glb_satisplanli` is not enough to go on to the buyer's page.
    if (connectionType() === 'none') return refuse(refusals.offline);
    if (!desk.glb_firma_siparis) return refuse(refusals.vehicleRequired);
    if (form.staff === undefined) return refuse(refusals.badgeRequired);
    return navigate('/zpages/hava_alani/cari/');
  };
  // Makes the work for one of the maintenance buttons, with 1 to lock and 0 to unlock. The vehicle
  // is looked up at the press, and one without a `cari_kodu` is refused as unknown.
  const switchLock = (flag: 0 | 1) => async () => {
    if (!form.vehicle.trim()) return refuse(refusals.vehicleRequired);
    const vehicle = await findVehicle(form.vehicle.trim());
    if (!vehicle?.cari_kodu) return refuse(refusals.unknownVehicle);
    return aracBakimUpdate(vehicle.cari_kodu, flag);
  };
  const reprint = oneAtATime(son_evrak_yazdir);
  // Each time the page is shown, records left unsent get another try in the background.
  page.onShow(() => {
    focus();
    send().catch(console.error);
  });

  const button = (text: Text, work: () => Promise<unknown>, look = 'button-fill') =>
    html`<button type="button" class=${`button button-large ${look}`} @click=${() => step(work)}>${ceviriGetir(text)}</button>`;
  const buttons = {
    handOut: () => button(texts.goOn, afterChecks(cariEkraninaGec)),
    takeBack: () => button(texts.receive, afterChecks(aracTeslimAl)),
    maintenance: () =>
      html`${button(texts.lock, switchLock(1), 'button-outline')}${button(texts.unlock, switchLock(0))}`,
  };
  // Joins text and name with a colon, or gives the text alone while no name is known.
  const label = (text: Text, name?: string) => [ceviriGetir(text), name].filter(Boolean).join(': ');
  const vehicleField = () =>
    textField({
      id: `arac_barkod${SUFFIX[form.tab]}`,
      label: label(texts.vehicle, atDesk()?.cari_adi),
      value: form.vehicle,
      write: (vehicle) => {
        // What was checked belongs to the text before.
        clearDesk();
        // Typing keeps the tab and the new text but drops badge and staff, so a changed vehicle
        // needs its badge checked again.
        form = { ...blank(form.tab), vehicle };
        page.redraw();
      },
    });
  const badgeField = () =>
    textField({
      id: `personel_barkod${SUFFIX[form.tab]}`,
      label: label(texts.badge, form.staff),
      value: form.badge,
      locked: !wantsBadge(),
      write: (badge) => {
        form.badge = badge;
      },
    });

  // Here the sending is covered, as the user has asked for it and waits for the result; after a
  // step it runs unseen.
  const unsentNotice = () => html`
    <div class="block" role="status">
      <p>${ceviriGetir(texts.unsent)}: ${unsent.join(', ')}</p>
      <button type="button" class="button button-outline button-large" @click=${() => covered(send).then(focus, dbErrorHandler)}>
        ${ceviriGetir(texts.sendAgain)}
      </button>
    </div>`;

  return () => html`
    ${navbar({
      title: ceviriGetir(words.vehicleDesk),
      right: hasRememberedPrint()
        ? barButton('print', ceviriGetir(flowTexts.printLast), reprint)
        : undefined,
    })}
    ${actionBar(buttons[form.tab]())}
    <div class="page-content" @keydown=${onEnter}>
      ${tabs(
        TABS.map((tab) => [tab, ceviriGetir(texts[tab])]),
        form.tab,
        show,
      )}
      ${form.tab === 'maintenance' ? heading(texts.maintenanceMenu) : nothing}
      ${formFields(vehicleField(), form.tab === 'maintenance' ? nothing : badgeField())}
      ${unsent.length > 0 ? unsentNotice() : nothing}
    </div>
  `;
};

export default screen;
