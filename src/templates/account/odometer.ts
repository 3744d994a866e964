/*
 * Asks for a plate and an odometer reading in a protected popup and stores the pair. The two
 * inputs write into variables shared with the save handler, which checks the reading, stores it
 * and closes the popup. Nothing opens when no reading is due or the user has no plates.
 */
import { html } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import {
  isOdometerDue,
  isOdometerReading,
  storeOdometerReading,
  userPlates,
} from '../../store/queues/odometer';
import { dbErrorHandler, showAlert, UNASKED } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import '../../ui/fields.less';

/** Asks a driver for the vehicle's odometer, once a day. It can't be skipped. */
export async function aracKmSorgula(): Promise<void> {
  if (!isOdometerDue()) return;
  const plates = await userPlates();
  if (plates.length === 0) return;

  // Starts as the first plate, which the select also shows at first, so saving without touching
  // the select stores the plate on screen. The empty fallback is never used, as an empty list has
  // returned above.
  let plate = plates[0] ?? '';
  let reading = '';
  await openPopup(
    (popup) => {
      const save = oneAtATime(async () => {
        if (!isOdometerReading(reading)) {
          // Returns before the popup is closed, so the user can correct the reading; an untouched
          // field arrives here as an empty string.
          return showAlert(
            "Lütfen kilometre bilgisi olarak nümerik ve 0'dan büyük bir değer giriniz",
          );
        }
        // What could not be stored is asked for again at the next start, or the next day.
        await storeOdometerReading(plate, reading).catch(dbErrorHandler);
        // Reached after a failed store too, because the catch above has handled the error; the
        // driver is not held up by it.
        popup.close();
      });
      const submit = (event: Event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        void save();
      };
      // Only explains why an entry is needed; the popup stays open.
      const refuse = () => showAlert('Araç kilometre bilgisi girmeden devam edemezsiniz!');
      return () => html`
        <div class="page">
          ${navbar({
            title: 'Araç kilometre bilgisi giriniz',
            left: icon('gauge-high'),
          })}
          <form class="page-content" @submit=${submit}>
            <div class="line-fields">
              <label>
                <span class="label">Seçili Plaka</span>
                <select
                  @change=${(event: Event) => {
                    plate = (event.target as HTMLSelectElement).value;
                  }}
                >
                  ${plates.map((plaka) => html`<option>${plaka}</option>`)}
                </select>
              </label>
              <label>
                <span class="label">Araç Kilometresi</span>
                <input
                  type="text"
                  inputmode="numeric"
                  autocomplete="off"
                  placeholder="0"
                  class="number"
                  @input=${(event: Event) => {
                    reading = (event.target as HTMLInputElement).value.trim();
                  }}
                />
              </label>
              <button type="submit" class="button button-fill button-large">${ceviriGetir(words.ok)}</button>
              <button type="button" class="button button-large" @click=${refuse}>
                ${ceviriGetir(words.cancel)}
              </button>
            </div>
          </form>
        </div>
      `;
    },
    { protect: true, className: UNASKED },
  );
}
