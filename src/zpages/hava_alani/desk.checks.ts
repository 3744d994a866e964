import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { connectionType } from '../../platform/device';
import { findStaff, findVehicle, isUnsent } from '../../store/airport';
import { arac_islemde_mi, type DeskFailure } from '../../sync/online/hires';
import { sendDeskRecords } from '../../sync/upload/deskUpload';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { type Buyer, newBuyer } from './desk.buyer';
import { type Hire, newHire, newReturn, staffLine, type VehicleReturn } from './desk.records';
import { texts } from './desk.texts';

export type Mode = 'handOut' | 'takeBack';

/** The vehicle that is at the desk. Only the server knows which ones are out. */
export const desk: {
  glb_firma_siparis?: Hire | undefined;
  buyer: Buyer;
  glb_satisplanli?: VehicleReturn | undefined;
} = { buyer: newBuyer() };

export function clearDesk(): void {
  desk.glb_firma_siparis = undefined;
  desk.glb_satisplanli = undefined;
  desk.buyer = newBuyer();
}

export async function refuse(text: Text, title?: Text): Promise<false> {
  await showAlert(ceviriGetir(text), title && ceviriGetir(title));
  return false;
}

/** Shows why a query has failed. A sign-out shows its own message. */
export const showDeskFailure = async (
  failure: DeskFailure,
  said: Record<Exclude<DeskFailure, 'signedOut'>, Text> = texts,
): Promise<false> => failure !== 'signedOut' && refuse(said[failure], words.information);

/** Begins a hire or a return, if the vehicle is in for the one or out for the other. */
export async function aracBarkoduKontrol(mode: Mode, barkod: string): Promise<boolean> {
  clearDesk();
  const vehicle = await findVehicle(barkod);
  if (!vehicle) return refuse(texts.unknownVehicle);
  if (String(vehicle.cari_cari_kilitli_flg) === 'true') return refuse(texts.inMaintenance);
  if (connectionType() === 'none') return refuse(texts.checkOffline);

  // By the code of its card: the back office may not overlook how it was typed.
  const cari_kodu = vehicle.cari_kodu ?? barkod;
  const hires = await covered(async () => {
    await sendDeskRecords(true);
    return arac_islemde_mi(cari_kodu, null);
  });
  if (!Array.isArray(hires)) return showDeskFailure(hires);
  // The back office speaks of what it has.
  if (await isUnsent('cari_kodu', cari_kodu)) return refuse(texts.unsentReturn);
  const [open] = hires;
  if (mode === 'handOut') {
    if (open) return refuse(texts.inUse, words.information);
    desk.glb_firma_siparis = newHire(cari_kodu, vehicle.cari_adi ?? '');
  } else {
    if (!open) return refuse(texts.notOut, words.information);
    desk.glb_satisplanli = newReturn(open);
  }
  return true;
}

/** Answers with the name of who may take the vehicle, or has it. Anybody else ends what was begun. */
export async function personelBarkoduKontrol(badge: string): Promise<string | false> {
  const { glb_firma_siparis: hire, glb_satisplanli: back } = desk;
  const staff = await findStaff(badge);
  if (!staff) return refuse(texts.unknownStaff);

  const hires = await covered(() => arac_islemde_mi(back?.cari_kodu ?? null, staff.bar_kodu));
  if (!Array.isArray(hires)) return showDeskFailure(hires);
  const isOut =
    hires.length > 0 || (!back && (await isUnsent('stok_kodu', staff.stok_kodu ?? badge)));
  if (back ? !isOut : isOut) {
    clearDesk();
    return refuse(back ? texts.otherStaff : texts.staffIsOut);
  }
  if (hire) hire.stok_listesi = [staffLine(staff)];
  return staff.stok_adi ?? '';
}
