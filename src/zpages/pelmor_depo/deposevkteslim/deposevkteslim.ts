/*
 * Offers three ways on: the branch order approval page, and acceptance or delivery of a branch
 * shipment. The latter two share a single path and differ only in the `islem_tipi` put into the
 * shared state, from which the following pages take their title and rules.
 */
import { html } from 'lit-html';
import { ceviriGetir } from '../../../languages';
import { listButton } from '../../../ui/listButton';
import { navbar } from '../../../ui/navbar';
import { navigate, type Screen } from '../../../ui/screen';
import { beginTransit, FOLDER, KABUL, TESLIM } from './deposevkteslim.state';
import { texts } from './texts';

function deposevkteslimislemsec(islem_tipi: number): void {
  // Comes before navigating, since the next page reads the shared state as it is built. It also
  // drops the warehouses of an earlier round.
  beginTransit(islem_tipi);
  navigate(`${FOLDER}/deposevkteslimsecim/`);
}

const screen: Screen = () => () =>
  html`
  ${navbar({ title: ceviriGetir(texts.title) })}
  <div class="page-content">
    <div class="list list-strong inset">
      <ul>
        ${listButton('clipboard-check', 'Şube Sipariş Teslim Onay', () => navigate('/zpages/pelmor_depo/subeteslimonay/subeteslimonayonline/'))}
        ${listButton('dolly', texts.acceptance.tr, () => deposevkteslimislemsec(KABUL))}
        ${listButton('truck-ramp-box', texts.delivery.tr, () => deposevkteslimislemsec(TESLIM))}
      </ul>
    </div>
  </div>
`;

export default screen;
