/*
 * Asks for a range of days in a popup that holds a calendar. The calendar module is loaded first;
 * then each change in the calendar updates the picked days and redraws the popup, and the OK
 * button closes it with them.
 */
import Calendar from 'framework7/components/calendar';
import { html } from 'lit-html';
import { formatTurkishDateString } from '../base/dates';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { actionBar } from './actionBar';
import { navbar } from './navbar';
import { openPopup } from './popup';
import { myApp } from './screen';
import './dateRange.less';

/** The days picked in a calendar that ends today: up to two, in order. Undefined when it was left. */
export async function askDateRange(title: string): Promise<Date[] | undefined> {
  // Too large to come with the first screen, which has no use for it.
  await myApp.loadModule(Calendar);
  return openPopup<Date[]>(
    (popup) => {
      // OK hands over whatever is here: an empty array if nothing was picked, one day after a
      // single tap. Callers must tell that from undefined, which means the popup was left.
      let days: Date[] = [];
      // Made once, outside the drawing function, so that every redraw puts back the same element
      // with the calendar still in it.
      const containerEl = document.createElement('div');
      popup.onShow(() => {
        const calendar = myApp.calendar.create({
          containerEl,
          rangePicker: true,
          maxDate: new Date(),
          monthPicker: false,
          yearPicker: false,
          on: {
            change: (_, value) => {
              // Anything but an array counts as no days, which brings back the prompt to choose.
              days = Array.isArray(value) ? value : [];
              popup.redraw();
            },
          },
        });
        // The calendar is not part of the template, so it has to be destroyed separately when the
        // popup's signal aborts.
        popup.signal.addEventListener('abort', () => calendar.destroy());
      });
      return () => html`
        <div class="page">
          ${navbar({ title })}
          ${actionBar(html`
            <button type="button" class="button button-fill button-large" @click=${() => popup.close(days)}>
              ${ceviriGetir(words.ok)}
            </button>
          `)}
          <div class="page-content">
            <p role="status">
              ${days.map(formatTurkishDateString).join(' - ') || 'Lütfen tarih aralığı seçiniz'}
            </p>
            ${containerEl}
          </div>
        </div>
      `;
    },
    { className: 'date-range' },
  );
}
