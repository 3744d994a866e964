export function padStr(n: number): string {
  return n < 10 ? `0${n}` : String(n);
}

/**
 * A date, or a date text as the terminal and the server write it (2024-03-05, 2024-03-05 09:07:03),
 * always read as local time. A text that says its time zone is read by it.
 */
export function readDate(value: Date | string): Date {
  if (value instanceof Date) return value;
  const parts =
    /^\s*(\d{4})-(\d\d?)-(\d\d?)(?:[ T](\d\d?):(\d\d?)(?::(\d\d?)(?:\.\d*)?)?)?\s*$/.exec(value);
  if (!parts) return new Date(value);
  const [year = 0, month = 0, day = 0, hours = 0, minutes = 0, seconds = 0] = parts
    .slice(1)
    .map((part) => Number(part ?? 0));
  const date = new Date(year, month - 1, day, hours, minutes, seconds);
  // 0000-00-00 and its like would roll over into a date that nobody wrote.
  return date.getMonth() === month - 1 ? date : new Date(Number.NaN);
}

/** 2024-03-05 */
export function formatYYYYMMDD(date: Date): string {
  return `${date.getFullYear()}-${padStr(date.getMonth() + 1)}-${padStr(date.getDate())}`;
}

/** 2024-03-05 09:07:03 */
export function formatYYYYMMDDTIME(date: Date): string {
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map(padStr).join(':');
  return `${formatYYYYMMDD(date)} ${time}`;
}

export { formatYYYYMMDD as printDate, formatYYYYMMDDTIME as printDateTime };

/** What follows the day in a completed document's dates: a blank, then 9:5:7. */
export const timeOfDay = (date: Date): string =>
  ` ${date.getHours()}:${date.getMinutes()}:${date.getSeconds()}`;

export function areDatesSameDay(date1: Date, date2: Date): boolean {
  return formatYYYYMMDD(date1) === formatYYYYMMDD(date2);
}

function turkish(value: Date | string, time: (date: Date) => string): string {
  const date = readDate(value);
  if (Number.isNaN(date.getTime())) return '';
  return `${padStr(date.getDate())}.${padStr(date.getMonth() + 1)}.${date.getFullYear()}${time(date)}`;
}

/** 05.03.2024; empty when there is no date to read, as with its siblings */
export function formatTurkishDateString(invoicedate: Date | string): string {
  return turkish(invoicedate, () => '');
}

/** 05.03.2024 9:7 */
export function formatTurkishDateTimeString(invoicedate: Date | string): string {
  return turkish(invoicedate, (date) => ` ${date.getHours()}:${date.getMinutes()}`);
}

/** 05.03.2024 09:07 */
export function formatTurkishDateTimeString2(invoicedate: Date | string): string {
  return turkish(invoicedate, (date) => ` ${padStr(date.getHours())}:${padStr(date.getMinutes())}`);
}

const WRITTEN = /^\d{4}-\d\d-\d\d(?!\d)/;
const DAY_FIRST = /^(\d\d?)[./-](\d\d?)[./-](\d{4})(?!\d)(.*)$/s;
const YEAR_FIRST = /^(\d{4})[./-]?(\d\d?)[./-]?(\d\d?)(?!\d)(.*)$/s;

/** /Date(1700000000000+0300)/ as the moment it names; the time zone in it changes nothing. */
export function readNetDate(text: string): Date | undefined {
  const milliseconds = /^\/Date\((-?\d+)/.exec(text)?.[1];
  return milliseconds === undefined ? undefined : new Date(Number(milliseconds));
}

/**
 * A date text of another system in the order that dates are compared in; its time stays as it came.
 * Undefined: it can't be read.
 */
export function sortableDate(value: string): string | undefined {
  if (WRITTEN.test(value)) return value;
  const text = value.trim();
  const netDate = readNetDate(text);
  if (netDate) return formatYYYYMMDDTIME(netDate);
  const [, day, month, year, time = ''] = DAY_FIRST.exec(text) ?? [];
  const [, y = year, m = month, d = day, rest = time] = YEAR_FIRST.exec(text) ?? [];
  const date = readDate(`${y}-${m}-${d}`);
  return Number.isNaN(date.getTime()) ? undefined : formatYYYYMMDD(date) + rest;
}

/** 9:7 and 09:07:03 become 09:07. */
export function formatTimeString(time: string): string {
  const [hours = '', minutes = ''] = time.trim().split(':');
  return hours && minutes ? `${padStr(Number(hours))}:${padStr(Number(minutes))}` : '';
}
