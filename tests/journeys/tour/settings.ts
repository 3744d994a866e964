/*
 * Visits the main menu with its side panel, the log and console, the printer pages and the label
 * page, and has each screen checked by the guide. The walks share one page but open their own
 * start paths. Beyond them, this tour answers for the routes that no other tour claims, and those
 * are opened by path alone.
 */
import { CONSOLE_PASSWORD } from '../../../peers/backOffice/subjects/accounts';
import { MERCIMEK, scan, tap } from '../steps';
import { confirmDialog } from '../terminal';
import { DIALOG, type Guide, SHEET, type Tour } from './guide';

async function menu({ page, look, glance, open, press }: Guide): Promise<void> {
  await open('/workgroup/');
  await look('main menu', '#ekran_satis');
  await press('.bottom-item:nth-of-type(2)');
  await look('main menu: warehouse', '#ekran_etiket');
  await press('.navbar .left button');
  await look('side panel', '.panel-in .side-panel');
  await page.getByRole('button', { name: 'Kullanıcı Bilgileri' }).click();
  await glance('account');
}

async function printers({ page, look, glance, open }: Guide): Promise<void> {
  await open('/zpages/ayarlar/yazici_ayarlar/');
  // Matched as part of a text that ends at the bracket, so it doesn't matter what the heading
  // shows after it.
  await page.getByText('Yazıcılar (').click();
  await tap(page, 'Yeni Ekle');
  await look('kinds of printer', SHEET);
  await page.getByRole('button', { name: 'Ağ Yazıcısı' }).click();
  await page.locator('.dialog select').selectOption('Etiket Yazıcısı');
  await look('network printers', DIALOG);
  await confirmDialog(page);
  await tap(page, 'Düzenle');
  await page.getByRole('button', { name: 'Bütün Tasarımlara Uygula' }).click();
  await confirmDialog(page);
  await look('printers', '.page-current .page-content');
  await page.getByText('Tasarımlar (').click();
  await look('designs', '.page-current .page-content');
  await tap(page, 'Tasarım Ön İzleme');
  await confirmDialog(page);
  await glance('preview of a design', '.design-preview');
  // Each name is both the last part of the path and the name under which the screen is reported.
  for (const name of ['yazici_etiket', 'yazici_deposevk']) {
    await open(`/zpages/ayarlar/${name}/`);
    await look(name, '.page-current .page-content');
    await tap(page, 'Değiştir');
    await glance(`${name}: change`, '.modal-in');
  }
}

async function labels({ page, look, glance, open }: Guide): Promise<void> {
  await open('/zpages/etiket/etiket/');
  await page.getByLabel('Etiket Basım Kuyruğu Aktif').check();
  // Ticking the box takes the focus away from the barcode field. The scan has to wait until the
  // field has it back.
  await page.locator('.barcode-field:focus').waitFor();
  await scan(page, MERCIMEK);
  await look('labels', '.print-queue-fab');
  await page.locator('.print-queue-fab').click();
  await glance('label queue', '.label-queue li');
}

async function maintenance({ page, look, glance, open }: Guide): Promise<void> {
  await open('/zpages/ayarlar/ayarlar/');
  await tap(page, 'Log Görüntüleme');
  await glance('log');
  await tap(page, 'Konsol');
  // Comes from the accounts of the simulated back office, so the test holds no second copy that
  // could differ.
  await page.locator('.dialog input').fill(CONSOLE_PASSWORD);
  await look('password', DIALOG);
  await confirmDialog(page);
  await look('console', '.page-current [aria-label=Komut]');
}

/**
 * `routes` matches any path that isn't empty, so this tour must stay behind the others in `TOURS`,
 * where the first match wins.
 */
export const settings: Tour = { routes: /./, walks: { menu, maintenance, printers, labels } };
