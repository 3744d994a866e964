/*
 * Shows a stored marketplace sale as a QR image that can be zoomed. When the page is shown,
 * `codeOf` reads the sale and draws its stock list as a code; if either fails, the page goes back
 * and says why. Zoom and the own-size switch are kept in local storage and read at each draw, so
 * they hold for later sales too.
 */
import { html, nothing } from 'lit-html';
import { roundTo } from '../../../base/rounding';
import { getlocalstorage, setlocalstorage } from '../../../base/storage';
import { generateQR } from '../../../document/checkoutImage';
import { O_EVRAK_TIPI } from '../../../domain/enums';
import { JUST_COMPLETED } from '../../../kinds/marketplace/pages';
import { UNKNOWN_FAILURE } from '../../../kinds/marketplace/replies';
import { CODE_TOO_LONG } from '../../../kinds/marketplace/sale';
import { readPrinted } from '../../../print/record/stored';
import { db } from '../../../store/databases';
import { askConfirm, showAlert } from '../../../ui/dialogs';
import { oneAtATime } from '../../../ui/guard';
import { icon } from '../../../ui/icon';
import { backButton, barButton, navbar } from '../../../ui/navbar';
import { goBack, type Screen } from '../../../ui/screen';
import { covered } from '../../../ui/waiting';
import './pazaryeri_qr_view.less';

const SCALE = 'qr-view-scale-size';
const OWN_SIZE = 'qr-view-is-square';

/**
 * Nothing stored, or an empty value, counts as a scale of 1.
 */
const scale = (): number => Number(getlocalstorage(SCALE) || 1);
const hasOwnSize = (): boolean => getlocalstorage(OWN_SIZE) === '1';

async function codeOf(
  id: number,
): Promise<{ sip_no: string; qrSrc: string | undefined } | undefined> {
  // The `IN` test serves two cases. An ordinary id matches only its own row. When the id is
  // `JUST_COMPLETED`, the test holds for every sale, and the descending order picks the newest
  // one.
  const row = await db.row<{ evrakDetay: string }>(
    'SELECT evrakDetay FROM doc2 WHERE evrakTipi = ? AND ? IN (id, ?) ORDER BY id DESC LIMIT 1',
    [O_EVRAK_TIPI.PAZARYERI_SATIS, id, JUST_COMPLETED],
  );
  if (!row) return undefined;
  const { sip_no, stok_listesi } = readPrinted(JSON.parse(row.evrakDetay));
  return { sip_no, qrSrc: generateQR(stok_listesi) };
}

/** A stored sale as the code that a till reads, in the layout that the user has now. */
const screen: Screen = (page) => {
  const id = Number(page.params.doc_id);
  let code: Awaited<ReturnType<typeof codeOf>>;

  page.onShow(async () => {
    // A failed read is logged and becomes undefined, the same as a sale that isn't found.
    code = await covered(() => codeOf(id), 'QR Oluşturuluyor...').catch(
      (error: unknown) => void console.error(error),
    );
    if (code?.qrSrc) return page.redraw();
    // Goes back first, so the message isn't shown over an empty page. A sale without an image
    // means its code was too long; no sale at all gives the general failure.
    goBack();
    await showAlert(code ? CODE_TOO_LONG : UNKNOWN_FAILURE);
  });

  const back = oneAtATime(async () => {
    // Only a sale that was just completed asks before leaving; one opened by its id closes at
    // once.
    if (id !== JUST_COMPLETED || (await askConfirm('Geri Dönmek İstediğinize Emin Misiniz?')))
      goBack();
  });
  // Storage is the only place the setting lives, so the redraw must follow the write.
  const set = (key: string, value: number) => {
    setlocalstorage(key, value);
    page.redraw();
  };
  // Rounding to two places drops floating-point residue that would pile up in storage: 1.1 + 0.05
  // gives 1.1500000000000001 and is kept as 1.15.
  const zoom = (step: number) => () => set(SCALE, roundTo(scale() + step, 2));

  return () => html`
    ${navbar({
      title: code ? html`<span class="code-title">#${code.sip_no}</span>` : '',
      left: backButton(back),
      right: html`
        <button
          type="button"
          class="link icon-only own-size"
          aria-label="Gerçek Boyut"
          aria-pressed=${hasOwnSize()}
          @click=${() => set(OWN_SIZE, hasOwnSize() ? 0 : 1)}
        >
          ${icon('square')}
        </button>
        ${barButton('magnifying-glass-minus', 'Küçült', zoom(-0.05))}
        ${barButton('magnifying-glass-plus', 'Büyüt', zoom(0.05))}
      `,
    })}
    <div class="page-content checkout-code">
      ${
        code?.qrSrc
          ? html`<img src=${code.qrSrc} alt="Kasa kodu" class=${hasOwnSize() ? '' : 'filling'} .style=${`transform: scale(${scale()})`} />`
          : nothing
      }
    </div>
  `;
};

export default screen;
