import { html, type TemplateResult } from 'lit-html';
import { getlocalstorage } from '../../base/storage';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { downloadState } from '../../sync/download/download';
import { languageSelect } from '../../templates/account/languageSelect';
import { texts as printerTexts } from '../../templates/printers/texts';
import { showAlert } from '../../ui/dialogs';
import { listButton } from '../../ui/listButton';
import { navbar } from '../../ui/navbar';
import { navigate, type Screen } from '../../ui/screen';
import { texts } from './texts';

/** A row that acts when it is tapped, or one that draws itself. */
type Entry = { icon: string; text: Text; act(): unknown } | (() => TemplateResult);

const opens = (page: string) => () => navigate(`/zpages/ayarlar/${page}`);

const showDownloadDetails = () =>
  showAlert(
    downloadState.running ? downloadState.text : getlocalstorage('veri_indir_durum'),
    ceviriGetir(words.error),
  );

const GROUPS: readonly { title: Text; entries: readonly Entry[] }[] = [
  {
    title: texts.printerSettings,
    entries: [
      { icon: 'print', text: 'Yazıcı Ayarları', act: opens('yazici_ayarlar/') },
      { icon: 'file-lines', text: printerTexts.statementPage, act: opens('yazici_ekstre/') },
      { icon: 'calendar-day', text: texts.dailySummaryPrinter, act: opens('yazici_gunluk_ozet/') },
    ],
  },
  { title: texts.parametricSettings, entries: [languageSelect] },
  {
    title: texts.developerSettings,
    entries: [
      { icon: 'circle-info', text: texts.downloadDetails, act: showDownloadDetails },
      { icon: 'cloud-arrow-down', text: texts.downloadSelected, act: opens('ayarlar_ozel_veri') },
    ],
  },
];

const row = (entry: Entry): TemplateResult =>
  typeof entry === 'function'
    ? entry()
    : listButton(entry.icon, ceviriGetir(entry.text), entry.act);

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
