import { html } from '../demo/html';
import { note, sent } from '../demo/pieces';

/** Labels on the demo's page. */
const SHOWN = 12;

/** A printer that speaks ZPL. It takes whole formats only. */
export function createLabelPrinter(name: string) {
  /** What it has printed, oldest first. */
  const labels: string[] = [];
  const fields = (label: string) => [...label.matchAll(/\^FD(.*?)\^FS/g)].map(([, text]) => text);
  return {
    name,
    labels,
    /** False when it was refused. */
    print(text: string): boolean {
      const formats = text.match(/\^XA(?:(?!\^XA).)*?\^XZ/gs) ?? [];
      const isWhole =
        formats.length > 0 && formats.join('').replace(/\s/g, '') === text.replace(/\s/g, '');
      if (isWhole) labels.push(...formats);
      return isWhole;
    },
    draw: () => html`<h3 class="printer-name">${name}</h3>
      ${note(`${labels.length} labels so far. In the terminal: bind it to the group RAF under Tasarımlar; then Depo, Etiket Baskı.`)}
      ${labels
        .slice(-SHOWN)
        .reverse()
        .map((label) => sent(fields(label).join(' · '), label.split('\n')))}`,
  };
}
