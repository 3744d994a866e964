/*
 * Runs every design except those of type 3 through `parseDesign` and `previewLines`, and expects
 * sample content without leftover control characters.
 */
import { expect, test } from 'vitest';
import { YAZICI_HEDEFLERI, YAZICI_SABLONLARI } from '../../peers/backOffice/data/designs';
import { parseDesign } from './designs';
import { previewLines } from './preview';

const LABEL = 3;

test.each(YAZICI_SABLONLARI.filter(({ tip }) => tip !== LABEL))(
  'the preview of $adi shows the sample and no commands',
  (design) => {
    // A design that no target refers to is previewed as target 0.
    const target = YAZICI_HEDEFLERI.find((it) => it.yazicisablon_id === design.id);
    const lines = previewLines(parseDesign(design), target?.hedef_yazici ?? 0);
    const shown = lines.map(({ markup }) => markup).join('');
    expect(shown).toMatch(/Ornek&nbsp;Urun|NAKIT/);
    expect(shown).not.toMatch(/\p{Cc}/u);
  },
);
