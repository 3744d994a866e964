/*
 * Asks for the series and number of a document, fetches its lines online and starts a control
 * count over them. Input is held at module level, so it outlasts the page. The start button checks
 * both fields, waits for the lines, stores a new `ControlCount` where the counting page will find
 * it, and only then navigates.
 */
import { html } from 'lit-html';
import { texts as headerTexts } from '../../../entry/header/texts';
import { texts as flowTexts } from '../../../flow/texts';
import { ControlCount, setControlCount } from '../../../kinds/warehouse/count/controlCount';
import { ceviriGetir, type Text } from '../../../languages';
import { words } from '../../../languages/words';
import { online_evrak_detaylar } from '../../../sync/online/documentLines';
import { waitForRows } from '../../../templates/sync/onlineOrders';
import { actionBar } from '../../../ui/actionBar';
import { showAlert } from '../../../ui/dialogs';
import { formFields, numberField, textField } from '../../../ui/fields';
import { oneAtATime } from '../../../ui/guard';
import { icon } from '../../../ui/icon';
import { navbar } from '../../../ui/navbar';
import { navigate, type Screen } from '../../../ui/screen';
import { texts } from './texts';

/** The fields stay as the user has left them. */
const typed = { evrakseri: '', evraksira: '' };

/**
 * Gives the parts that the text and number fields have in common. Writing needs no redraw, since
 * `typed` is read again when the fields are next drawn.
 */
const field = (id: keyof typeof typed, label: Text) => ({
  id,
  label: ceviriGetir(label),
  value: typed[id],
  write: (value: string) => {
    typed[id] = value;
  },
});

const kontrolsayimbasla = oneAtATime(async () => {
  // Input is normalised for the query only: " ab " is sent as "AB", while the field keeps what was
  // typed.
  const seri = typed.evrakseri.trim().toUpperCase();
  const sira = typed.evraksira.trim();
  if (!seri) return showAlert(ceviriGetir(words.seriesMissing));
  if (!sira) return showAlert(ceviriGetir(headerTexts.sequenceMissing));
  const lines = await waitForRows(() => online_evrak_detaylar(seri, sira));
  // Without lines there is nothing to count, so the user stays here and an earlier control count
  // remains as it was.
  if (!lines) return;
  // Must precede the navigation: the counting page reads the control count once, as it is built,
  // and draws an empty page without one.
  setControlCount(new ControlCount(seri, sira, lines));
  navigate('/zpages/pelmor_depo/evrakkontrol/evrakkontrolstokliste/');
});

/** Asks which document of the back office is to be checked. */
const screen: Screen = () => () =>
  html`
  ${navbar({ title: ceviriGetir(texts.title) })}
  ${actionBar(html`
    <button type="button" class="button button-fill button-large" @click=${kontrolsayimbasla}>
      ${icon('check')}<span>${ceviriGetir(flowTexts.startDocument)}</span>
    </button>
  `)}
  <div class="page-content">
    ${formFields(
      textField({ ...field('evrakseri', texts.seriesField), capitals: true }),
      numberField(field('evraksira', texts.numberField)),
    )}
  </div>
`;

export default screen;
