/*
 * Supplies the facts, lines, buttons and totals that the list editor shows for a document between
 * two warehouses. The document's modul_tip and its locksQuantities rule are read once, when the
 * editor is built.
 */
import { MODUL_TIP } from '../../domain/enums';
import { fact, grandTotal } from '../../flow/editor/figures';
import type { Editor, EditorParts } from '../../flow/editor/listEditor';
import { documentButtons, documentLine, type OrderFigures } from '../../flow/lines/documentLine';
import { iskontoDegistir, miktarDegistir } from '../../flow/lines/lineDialogs';
import { texts } from './texts';
import type { SevkEvrak } from './transferHeader';

/**
 * The keys are the labels shown beside the figures; only deliveries of branch orders get them.
 */
const onDelivery: OrderFigures = (line) => ({
  'Yüklü Miktar': line.sip_miktar,
  Sipariş: line.asil_sip_miktar,
});

/** The editor of documents between two warehouses: no customer and no discounts. */
export function transferEditor({ document }: Editor): EditorParts {
  const evrak: SevkEvrak = document.evrak;
  const isDelivery = Number(evrak.modul_tip) === MODUL_TIP.SUBE_SIPARIS_TESLIM;
  const miktar_kilitli = document.rules.locksQuantities;
  // Buttons are matched by the identity of their `run` function, so these must be the very
  // functions that documentButtons uses.
  const withheld = miktar_kilitli ? [iskontoDegistir, miktarDegistir] : [iskontoDegistir];
  return {
    facts: () => [
      fact(texts.source, evrak.depoadi_kaynak),
      fact(texts.target, evrak.depoadi_hedef),
    ],
    face: (line) => documentLine(line, document, isDelivery ? onDelivery : undefined),
    buttons: (line) => documentButtons(line, document).filter(({ run }) => !withheld.includes(run)),
    figures: () => grandTotal(document),
  };
}
