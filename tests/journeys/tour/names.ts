import { type MasterTable, masterTables } from '../../../src/store/schema/masterSchema';
import { sync } from '../steps';
import type { Terminal } from '../terminal';

/**
 * Markup, quotes, an entity, a pattern of `replace`, a label's end, and a printer's cut twice: "ě" has
 * ESC as its low byte. In front of the name, since paper shows only the beginning.
 */
const MARKUP = `<s>"'&lt;$&^XZ\x1biěi `;
const LONG = `${'Uzunluğuna'.repeat(5)} ${'ve uzayıp giden bir ad '.repeat(4)}<img src=x alt="">`;

/** The elements that a name would become if it were taken for markup. */
export const MADE_OF_NAMES = 's, img[src=x]';

const NAME =
  /^(?!kullanici_adi)(.*adi|.*_isim|.*_kirilim_\d+|.*adres|adres_il.*|aciklama|ozelnot|.*vergi_dairesi|sirket_(notlar|hesap).*|Title)$/;

function rename(row: object): void {
  for (const [column, value] of Object.entries(row)) {
    if (NAME.test(column) && typeof value === 'string' && value !== '') {
      Object.assign(row, { [column]: `${MARKUP}${value} ${LONG}` });
    }
  }
}

/** From the main menu: every name at the back office gets markup and great length, and is downloaded. */
export async function downloadAwkwardNames({ page, server }: Terminal): Promise<void> {
  const { wholesaler } = server;
  for (const table of Object.keys(masterTables) as MasterTable[]) {
    wholesaler.rows(table).forEach(rename);
  }
  wholesaler.users.forEach(rename);
  await Promise.all([page.waitForResponse(/pelmor_veri_indir/), sync(page, 'Veri İndir')]);
  await page.locator('.quiet-work').waitFor({ state: 'detached', timeout: 90_000 });
}
