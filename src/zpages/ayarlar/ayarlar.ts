/*
 * Draws the settings menu from a fixed table of groups. The table is built once, when the module
 * loads, and holds texts not yet translated and functions not yet called; translation happens at
 * each draw. A tap on an ordinary row goes through one shared wrapper to the row's action, which
 * either opens another settings screen or starts a maintenance task. The screen keeps no state of
 * its own.
 */
import { html, type TemplateResult } from 'lit-html';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { languageSelect } from '../../templates/account/languageSelect';
import { texts as printerTexts } from '../../templates/printers/texts';
import { startbackup } from '../../templates/settings/backups';
import { navigate_to_dev_console } from '../../templates/settings/console';
import {
  downloadCustomData,
  log_goruntule,
  sonVeriTarihiSifirla,
  tumKayitlariSil,
  veriCount,
  veriIndırHataGoruntule,
  veriIndırHataSifirla,
} from '../../templates/settings/maintenance';
import { startService } from '../../templates/settings/serviceLink';
import { guncellemeleri_kontrol_et } from '../../templates/settings/update';
import { oneAtATime } from '../../ui/guard';
import { listButton } from '../../ui/listButton';
import { navbar } from '../../ui/navbar';
import { navigate, type Screen } from '../../ui/screen';
import { texts } from './texts';

/** A row that acts when it is tapped, or one that draws itself. */
type Entry = { icon: string; text: Text; act(): unknown } | (() => TemplateResult);

/**
 * Returns a function because the table is built at load, while `navigate` may run only on a tap.
 * `opens('terazi_ayarlar/')` leads to `/zpages/ayarlar/terazi_ayarlar/`.
 */
const opens = (page: string) => () => navigate(`/zpages/ayarlar/${page}`);

/**
 * Groups and rows appear in the order given here. An entry that is a bare function, as
 * `languageSelect`, is drawn in place and gets neither an icon nor the shared tap handling.
 */
const GROUPS: readonly { title: Text; entries: readonly Entry[] }[] = [
  {
    title: texts.printerSettings,
    entries: [
      { icon: 'print', text: 'Yazıcı Ayarları', act: opens('yazici_ayarlar/') },
      { icon: 'file-lines', text: printerTexts.statementPage, act: opens('yazici_ekstre/') },
      { icon: 'calendar-day', text: texts.dailySummaryPrinter, act: opens('yazici_gunluk_ozet/') },
    ],
  },
  {
    title: texts.parametricSettings,
    entries: [
      {
        icon: 'barcode',
        text: 'Barkod Okuyucu Tanımlama',
        act: opens('barkod_okuyucu_tanimlama/'),
      },
      { icon: 'weight-scale', text: 'Terazi Tanımlama', act: opens('terazi_ayarlar/') },
      languageSelect,
    ],
  },
  {
    title: texts.developerSettings,
    entries: [
      { icon: 'trash', text: texts.deleteAll, act: tumKayitlariSil },
      { icon: 'clock-rotate-left', text: texts.resetDates, act: sonVeriTarihiSifirla },
      { icon: 'list', text: 'Log Görüntüleme', act: log_goruntule },
      { icon: 'circle-info', text: texts.downloadDetails, act: veriIndırHataGoruntule },
      { icon: 'eraser', text: texts.resetErrors, act: veriIndırHataSifirla },
      { icon: 'arrows-rotate', text: 'Güncellemeleri Kontrol Et', act: guncellemeleri_kontrol_et },
      { icon: 'terminal', text: 'Konsol', act: navigate_to_dev_console },
      { icon: 'cloud-arrow-down', text: texts.downloadSelected, act: downloadCustomData },
      { icon: 'calculator', text: texts.countRows, act: veriCount },
      { icon: 'headset', text: 'Servis Bağlantısı', act: startService },
      { icon: 'box-archive', text: texts.backup, act: startbackup },
    ],
  },
];

/**
 * One wrapper serves all the button rows, so they count as one action and not as one each. The
 * result of `act` is returned so that a promise reaches the wrapper, which could not otherwise
 * tell when the work ends.
 */
const run = oneAtATime((act: () => unknown) => act());

/**
 * The type of the entry decides: a function is called anew at each draw, and an object becomes a
 * button.
 */
const row = (entry: Entry): TemplateResult =>
  typeof entry === 'function'
    ? entry()
    : listButton(entry.icon, ceviriGetir(entry.text), () => run(entry.act));

const ayarlar: Screen = () => () =>
  html`
  ${navbar({ title: ceviriGetir(words.settings) })}
  <div class="page-content">
    ${GROUPS.map(
      ({ title, entries }) => html`
        <div class="block-title">${ceviriGetir(title)}</div>
        <div class="list list-strong inset"><ul>${entries.map(row)}</ul></div>
      `,
    )}
  </div>
`;

export default ayarlar;
