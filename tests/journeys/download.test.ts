import { expect, test } from 'vitest';
import { DB_TABLES } from '../../src/store/import/dataSets';
import { onPage } from './steps';
import {
  confirmDialog,
  dialogText,
  endFirstDownload,
  mainMenu,
  told,
  useTerminal,
} from './terminal';

const terminal = useTerminal();

test('without rights after a failed first download, the menu offers to download', async () => {
  const { page, server } = terminal;
  // Without a reset at the sign-in, one right of the depot tab is there from the start.
  server.backOffice.change({ change: 'user', kullanici_adi: 'demo', set: { tum_veri_sil: 0 } });
  server.backOffice.misbehave([{ kind: 'fail', veri_tipi: DB_TABLES.KULLANICI_YETKILERI }]);
  await page.getByRole('button', { name: 'Demo Kullanıcı' }).click();
  await page.locator('#login-form').getByRole('button', { name: 'Oturum Aç' }).click();
  await confirmDialog(page);
  await onPage(page, 'workgroup');
  await told(page, 'Sunucuyla bağlantı kurulamıyor');

  await page.getByRole('button', { name: 'Veri İndir' }).click();
  await mainMenu(page);
});

test('a first download that breaks off goes on after a restart, and its data is there', async () => {
  const { page, server } = terminal;
  const asked: number[] = [];
  page.on('request', (request) => {
    if (!request.url().endsWith('pelmor_veri_indir')) return;
    const { veri_tipi } = request.postDataJSON().veri_indir_dto;
    if (veri_tipi >= 0) asked.push(veri_tipi);
  });
  const rates = async () => {
    await page.getByRole('button', { name: 'Menü' }).click();
    await page.getByText('Döviz Pariteleri').click();
    return page.locator('.rates').innerText();
  };

  const prices = DB_TABLES.STOK_SATIS_FIYAT_LISTELERI;
  // Not a dropped line: the browser itself tries that again, as often as it has connections open.
  server.backOffice.misbehave([{ kind: 'fail', veri_tipi: prices }]);
  await page.getByRole('button', { name: 'Demo Kullanıcı' }).click();
  await page.locator('#login-form').getByRole('button', { name: 'Oturum Aç' }).click();
  await confirmDialog(page);
  await mainMenu(page);
  await expect
    .poll(() => dialogText(page), { timeout: 60_000 })
    .toBe('Sunucuyla bağlantı kurulamıyor! STOK SATIS FIYAT LISTELERI');
  await confirmDialog(page);
  expect(await rates()).toContain('Döviz Bilgileri Alınamadı');

  asked.length = 0;
  await page.reload();
  await endFirstDownload(page);
  // It goes on where it broke off, behind the cards that its rows name. The earlier sets follow: a right may have
  // changed meanwhile.
  const cards: number[] = [
    DB_TABLES.STOKLAR,
    DB_TABLES.CARI_HESAPLAR,
    DB_TABLES.CARI_HESAP_ADRESLERI,
  ];
  expect(asked.find((it) => !cards.includes(it))).toBe(prices);
  expect(asked).toContain(DB_TABLES.CARI_STOK_TEMIN);
  expect(asked.at(-1)).toBe(prices - 1);
  expect(await rates()).toContain('41,85');
});
