/*
 * Runs strings of script code against the globals that publishOperations puts in place, and checks
 * what such code can see, call, change and replace. A typical test opens an in-memory store, sets
 * up a user, publishes, and then compares what the script hears with what the database or the
 * document holds. Scripts report through a global called heard, which outlives the test that set
 * it, as do operations and prototype methods that a script replaces. Tests that replace those
 * therefore put them back when they finish.
 */
import { runInThisContext } from 'node:vm';
import { expect, onTestFinished, test, vi } from 'vitest';
import { header, rules, setUpUser, stock } from '../document/fixture';
import { setOpenDocument } from '../document/open';
import { SaleDocument } from '../document/sale';
import type { StokItem } from '../document/types';
import { onEtiketPrintEvent } from '../domain/events';
import { quotation } from '../kinds/sales/quotation';
import { db } from '../store/databases';
import { openMemoryStore } from '../store/memoryStore';
import { satis_fiyati_getir } from '../store/prices/prices';
import { loadCachedData } from '../store/referenceCache';
import { drawMenu } from '../zpages/workgroup';
import { publishOperations } from './operations';
import { loadExecutables } from './scripts';

/**
 * Code made with new Function sees globals but none of this module's imports or locals, just like
 * a script from outside. The leading return means that the text has to be one expression, hence
 * the comma lists and the functions called on the spot below. A promise comes back as it is, for
 * the test to await.
 */
const script = (code: string): unknown => new Function(`return ${code}`)();

test('a script sees the state of the moment, and saves by name', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();

  // The row is stored and loaded after publishing, so the check below holds only if the global is
  // looked up anew when the script runs.
  await db.run("INSERT INTO DOVIZ (id, kur_no, sembol, carpan) VALUES (1, 2, 'USD', 40)");
  await loadCachedData();
  expect(script('cachedData.DOVIZ[0].sembol')).toBe('USD');

  setOpenDocument(quotation.open(header({}), {}));
  await script('db_templates.teklif_evrak_kaydet(glb_document.evrak)');
  expect(await db.rows('SELECT evrakTipi FROM doc2')).toEqual([{ evrakTipi: 'TEKLİF' }]);
});

test('callbacks get the result or the error, and never reach the operation', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();
  // The mock has to be put on globalThis too, because a script can't reach a local of the test.
  const heard = vi.fn();
  Object.assign(globalThis, { heard });

  const id = await script(`db_templates.teklif_evrak_kaydet({ seri_no: 'A', sira_no: 1 })`);
  script(`db_templates.evrak_getir(${id}, (rows) => heard(rows.length, rows[0].evrakTipi))`);
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith(1, 'TEKLİF'));
  // Both callbacks are passed, so the last word heard tells which of them was called.
  script(`db_templates.evrak_sil(${id}, () => heard('deleted'), () => heard('failed'))`);
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith('deleted'));
  expect(await db.rows('SELECT id FROM doc2')).toEqual([]);
  // The third argument is the place of the success callback. With null there, the error still has
  // to arrive at the fourth.
  script(`db_templates._execute('nonsense', [], null, (error) => heard(error.message))`);
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith(expect.stringMatching('syntax')));
  // Taking the last two calls checks the order as well: done is heard before always.
  script(`loadCachedData().done(() => heard('loaded')).always(() => heard('done'))`);
  await vi.waitFor(() => expect(heard.mock.calls.slice(-2)).toEqual([['loaded'], ['done']]));
  // Both values given to resolve have to reach the callback as separate arguments, not as one
  // list.
  script(`(() => {
    const answer = Future();
    answer.done((...values) => heard(...values)).fail(() => heard('failed'));
    answer.resolve(1, 2);
  })()`);
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith(1, 2));
  // The second statement sees the row of the first, so heard gets 1 and 'v'. The third is no SQL,
  // which undoes the whole transaction and calls the error callback.
  script(`dbShell.transaction((tx) => {
    tx.executeSql("INSERT INTO doc (_id, _value) VALUES ('k', 'v')");
    tx.executeSql('SELECT _value FROM doc', [], (tx, { rows }) => heard(rows.length, rows.item(0)._value));
    tx.executeSql('nonsense');
  }, () => heard('undone'))`);
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith('undone'));
  // The row was there inside the transaction, though the table is empty after it. This call isn't
  // the last one, so it is looked for among all of them.
  expect(heard).toHaveBeenCalledWith(1, 'v');
  expect(await db.rows('SELECT * FROM doc')).toEqual([]);
});

test('a line is named by its index, and a document is the sender on its channels', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();
  const sale = new SaleDocument(header(), rules());
  await sale.satirEkle(stock(), 1);
  setOpenDocument(sale);

  // The subscriber changes the price from within the event for the amount, so this also covers a
  // script that calls back into the document while it is being changed.
  script(`globalThis.heard = [],
    glb_document.onSatirMiktarDegistir.subscribe((sender, { yeni_miktar }) => {
      heard.push(sender === glb_document, yeni_miktar);
      glb_document.satirFiyatDegistir(0, 90);
    })`);
  await script('glb_document.satirMiktarDegistir(0, 3)');
  expect(script('heard')).toEqual([true, 3]);
  expect(sale.stok_listesi).toMatchObject([{ miktar: 3, fiyat: 90 }]);
  // The document has a single line, so 0 is its last valid index, and the error comes at once
  // instead of through a promise.
  expect(() => script('glb_document.satirSil(1)')).toThrow('no line 1');
  script('glb_document.satirMiktarDegistir = (index, miktar) => { heard.push(index, miktar) }');
  await sale.satirEkle(stock({ tmp_girilen_fiyat: '90' }), 0.125);
  expect(script('heard')).toEqual([true, 3, 0, 3.125]);
  expect(script('glb_document.ayniKodluSatirGetir(glb_document.stok_listesi[0])')).toBe(0);
  expect(script('glb_document instanceof SaleDocument')).toBe(true);

  // A line and a card are asked about under one name, and so is an operation of the script's own.
  const asks = (stok: string) =>
    script(`glb_document.stokDurumKontrol({ stok: ${stok}, eklenecek_ana_birim_miktar: 1 })`);
  Object.assign(globalThis, { card: stock({ tmp_girilen_fiyat: '' }) });
  expect(await asks('basedocStokListesiCopy()[0]')).toMatchObject({ status: true });
  expect(await asks('card')).toMatchObject({ status: false });
  script(
    'glb_document.stokDurumKontrol = ({ stok }) => ({ status: false, message: stok.stok_adi })',
  );
  const [satir] = sale.stok_listesi as [StokItem];
  const durum = { depodaki_miktar: 0, eklenecek_ana_birim_miktar: 1, is_butun_siparisler: false };
  // The program passes the line as satir while the script's function reads stok. The message can
  // carry the name of the stock only if the line was handed over under the other name.
  expect(await sale.stokDurumKontrol({ satir, ...durum })).toMatchObject({
    message: satir.stok_adi,
  });

  // A silent one would stop all further scans.
  script('glb_document.stokDurumKontrol = () => new Promise(() => {})');
  // Only intervals are faked, so that promises go on settling by themselves. This has to come
  // before the call, which would otherwise start a real interval.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  // The expectation is attached before the clock moves. Otherwise the rejection would for a moment
  // have nobody to handle it, and the run would report it.
  const silent = expect(sale.stokDurumKontrol({ satir, ...durum })).rejects.toThrow('not answered');
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  await silent;

  expect(script('glb_document.process_handler.stokDepoKontrol({ satisdursun: 1 })')).toMatchObject({
    status: false,
  });
  const price = await script(
    `new Promise((done) => glb_document.process_handler.fiyatGetir('S1', 1, (row) => done([row])))`,
  );
  expect(price).toEqual([undefined]);

  // One channel serves both sides: the subscriber hears the script's own message first and then
  // the one published by the module.
  script(`onEtiketPrintEvent.subscribe(({ status }) => heard.push(status)),
    onEtiketPrintEvent.publish({ status: false })`);
  onEtiketPrintEvent.publish({ status: true });
  expect(script('heard.slice(-2)')).toEqual([false, true]);
});

test('documents take their prices from the operation that a script has put in place', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();
  await db.run(
    "INSERT INTO DOVIZ (id, kur_no, sembol, carpan, ana_doviz) VALUES (1, 1, 'TL', 1, 1)",
  );
  await db.run("INSERT INTO DEPOLAR (depo_kodu, tipi) VALUES ('5', 1)");
  await db.run("INSERT INTO FIYAT_TANIMLARI (id, sira, default_fiyat) VALUES (1, 1, 'true')");
  await db.run(`INSERT INTO STOK_SATIS_FIYAT_LISTELERI (stok_kodu, sira_no, fiyat, depo_kodu, doviz_kur_no)
    VALUES ('S1', 1, 50, '5', 1)`);
  await loadCachedData();
  const sale = new SaleDocument(header(), rules());
  // Asks anew on each call, so the same line shows whichever operation is in place at that moment.
  const price = async () => (await sale.fiyatGetir('S1'))?.fiyat;
  // The operation in use is kept in its module, not in the store, so opening a new store would not
  // bring the standard one back for later tests.
  onTestFinished(() => {
    satis_fiyati_getir.current = satis_fiyati_getir.standard;
  });

  expect(await price()).toBe(50);
  // The standard operation is taken before the name is assigned; read inside the function, the
  // name would lead back to the function itself. The price found is doubled, 50 to 100, and the
  // answer is held back by a timer, so the document has to wait for it.
  script(`(() => {
    const standard = db_templates.satis_fiyati_getir;
    db_templates.satis_fiyati_getir = function (query, succeeded, failed) {
      standard(query, (rows) => {
        if (rows.length > 0) rows.item(0).fiyat *= 2;
        setTimeout(() => succeeded(rows));
      }, failed);
    };
  })()`);
  expect(await price()).toBe(100);
  // An answer needs no real result set: a length and an item function will do, and it may come
  // before the call returns.
  script(`db_templates.satis_fiyati_getir = (query, succeeded) =>
    succeeded({ length: 1, item: () => ({ fiyat: 7 }) })`);
  expect(await price()).toBe(7);

  // One that lets its user choose from a list, and then forgets to answer.
  script('db_templates.satis_fiyati_getir = (query, succeeded) => {}');
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const inView: string[] = [];
  // Stands in for the page, with inView as the elements present. A selector matches when the
  // element's classes end with it: 'actions-modal.modal-in' becomes '.actions-modal.modal-in.',
  // which ends with '.modal-in.', so '.modal-in' finds it.
  vi.stubGlobal('document', {
    querySelectorAll: (selector: string) =>
      inView.filter((it) => selector.split(', ').some((one) => `.${it}.`.endsWith(`${one}.`))),
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const failed = vi.fn();
  const silent = price().catch(failed);
  // The price lookup does other work before it starts to wait. Moving the clock before its
  // interval exists would have no effect.
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  // With a list open the user may still be choosing, so ten minutes pass without an error. Once it
  // is gone, one minute of silence is enough.
  inView.push('actions-modal.modal-in');
  await vi.advanceTimersByTimeAsync(600_000);
  expect(failed).not.toHaveBeenCalled();
  inView.pop();
  vi.advanceTimersByTime(60_000);
  await silent;
  expect(failed.mock.lastCall?.[0].message).toContain('has not answered');
  // Not every operation may be replaced. The refusal comes from the assignment itself, so the
  // script learns of it there.
  expect(() => script('db_templates.evrak_sil = () => 1')).toThrow("can't be replaced");
});

test('a script moves counters, and changes what is stored', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();

  // Within one series the counter doesn't go back: after 15, the lower 12 is ignored and the next
  // number is 16.
  await script(
    `ss_kod_ekle('seri_satis', 'FAT', 15).then(() => ss_kod_ekle('seri_satis', 'FAT', 12))`,
  );
  expect(await script(`ss_kod_getir2('seri_satis')`)).toEqual({ seri: 'FAT', sira: 16 });
  // The counter follows a number of the script's own, until the script takes it back.
  await script(`db_templates.satis_evrak_kaydet({ seri_no: 'OZEL', sira_no: 7 })`);
  expect(await script(`ss_kod_getir2('seri_satis')`)).toEqual({ seri: 'OZEL', sira: 8 });
  await script(`ss_kod_ekle('seri_satis', 'FAT', 15)`);
  expect(await script(`ss_kod_getir2('seri_satis')`)).toEqual({ seri: 'FAT', sira: 16 });
  for (const key of ['seri_efatura_belgeno', 'seri_cakisan']) {
    expect(script(`ss_local_getir2('${key}')`)).toEqual({ seri: '', sira: 0 });
    // Unlike the counter above, this kind follows the last number given even when it is lower: 9
    // and then 4 leave 5 as the next.
    await script(`ss_local_ekle('${key}', 'A', 9).then(() => ss_local_ekle('${key}', 'A', 4))`);
    expect(script(`ss_local_getir2('${key}')`)).toEqual({ seri: 'A', sira: 5 });
  }
  await script(`ss_local_ekle('seri_earsiv', 'EAR', 39)`);
  // Names the counter that a save moves. Number 40 brings this one to 41, while seri_satis, which
  // a save moved further up, stays at 16.
  script(`glb_mevcut_evrak_seri = 'seri_earsiv'`);
  await script(`db_templates.satis_evrak_kaydet({ seri_no: 'EAR', sira_no: 40 })`);
  expect(script(`ss_local_getir2('seri_earsiv')`)).toEqual({ seri: 'EAR', sira: 41 });
  expect(await script(`ss_kod_getir2('seri_satis')`)).toEqual({ seri: 'FAT', sira: 16 });

  // With true, a key that isn't there yet is updated, which stores nothing. That is why the insert
  // after it finds the key free, and the next insert doesn't.
  await script(`insertUpdateDoc(true, 'k', 'lost').then(() => insertUpdateDoc(false, 'k', 'new'))`);
  await expect(script(`insertUpdateDoc(false, 'k', 'again')`)).rejects.toThrow('UNIQUE');

  const id = await script(`db_templates.depo_sevk_evrak_kaydet({ seri_no: 'A', sira_no: 1 })`);
  await script(`db_templates.evrak_lck_change(${id}, 6)`);
  expect(await script(`db_templates.evraklari_getir2(['DEPO SEVK'])`)).toMatchObject([
    { lckFlg: 6 },
  ]);
  // The script gives no id. The log has to get that of the document saved last, as text.
  await script(`db_templates.son_aracyb_har_kaydet('EVRAK_KAYIT_ARACY')`);
  expect(await db.rows('SELECT log_detay FROM LOG')).toEqual([{ log_detay: String(id) }]);
});

test('what a script changes of the suspended invoice and of the day stands at once', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();
  // The comma runs the change first and then reads both answers in the same expression. Nothing is
  // awaited, so a change that took effect later would fail here.
  const owes = (change: string) =>
    script(`(${change}, [askida_fatura_getir().acikta_kalan_meblag, askida_fatura_var_mi('C1')])`);
  expect(script('askida_fatura_getir()')).toBe('');
  expect(owes(`fatura_askiya_al('F', 7, 'C1', 50, false)`)).toEqual([50, true]);
  expect(owes(`askida_fatura_durum_guncelle('C1', 50, true)`)).toEqual([0, false]);
  expect(owes(`fatura_askiya_al('F', 7, 'C1', 20, true)`)).toEqual([20, true]);
  script(`askida_fatura_ust_bilgi_guncelle('F', 8), askidan_fatura_indir()`);
  expect(script('askida_fatura_var_mi()')).toBe(false);

  const day = (entry: string) =>
    script(`(${entry}, JSON.parse(getlocalstorage('gunluk_ozet')).map(({ tutar }) => tutar))`);
  // Left without its closing brace, so that each use can add its own amount.
  const entry = `{ tarih: formatYYYYMMDD(new Date()), veriTipi: 1, seri: 'X', sira: 1`;
  expect(day(`gunlukOzetEkle(${entry}, tutar: 5 })`)).toEqual([5]);
  // Date, type, series and number are the same as before, so the entry is replaced: the list holds
  // 9, not 5 and 9.
  expect(day(`gunlukOzetEkle(${entry}, tutar: 9 })`)).toEqual([9]);
  // The number comes as text here and was stored as a number, and the entry is found all the same.
  expect(day(`gunlukOzetSil({ seri: 'X', sira: '1', veriTipi: 1 })`)).toEqual([]);
});

test('a script asks price sources in its own order, and hears two figures of a stock', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();
  await db.run(
    "INSERT INTO stok_miktar (stokkodu, depo_kodu, miktar, rezerve_miktar) VALUES ('S1', 5, 7.125, 2)",
  );
  const heard = vi.fn();
  Object.assign(globalThis, { heard });
  // The two priorities give two parameters, and no prices are stored, so the script's own third
  // source is the one to answer. The queue gets a copy with a third parameter, while param_stack
  // itself keeps its length of 2: 'S1' and 2 make 'S12'.
  script(`(() => {
    const { call_stack, param_stack } = get_pricelist_priority_functions([-1, -3], { stok_kodu: 'S1', depo_kodu: 5 });
    call_stack.push((query, found) => found([{ fiyat: query.stok_kodu + param_stack.length }]));
    runPriceGetterQueue2(call_stack, [...param_stack, param_stack[0]], ({ fiyat }) => heard(fiyat));
  })()`);
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith('S12'));
  // A script's own source answers as it likes: with a list or less, by callbacks or by what it returns.
  for (const source of [
    '(query, found) => found({ length: 1, item: () => ({ fiyat: 7 }) })',
    'async () => [{ fiyat: 7 }]',
  ]) {
    // An empty list must be passed over by its length alone, since reading its first row would
    // throw.
    const none = '(query, found) => found({ length: 0, item: () => { throw new Error() } })';
    expect(await script(`runPriceGetterQueue([${none}, ${source}], {})`)).toEqual({ fiyat: 7 });
  }
  script(`stokDepodakiMiktarGetir('S1', 5, (...figures) => heard(...figures))`);
  // The amount is rounded to two decimals, 7.125 to 7.13, and the reserved amount comes as the
  // second argument.
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith(7.13, 2));
});

test('a script makes documents of its own, books them, and has lines summed its way', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();
  // The tables are joined without a condition, which gives a single row as long as each of them
  // holds one.
  const figures = () => db.row('SELECT miktar, bakiye FROM stok_miktar, CARI_HESAPLAR');
  await db.run("INSERT INTO CARI_HESAPLAR (id, cari_kodu, bakiye) VALUES (1, 'C1', 0)");
  Object.assign(globalThis, { header: header({ depoid: '5' }), card: stock() });
  await script(`globalThis.belge = new SaleDocument(header, { aynikodlu_stok_kontrol_tip: true })`);
  // The second line is added once the first is in. With the option set above, the same stock gets
  // a line of its own instead of raising the first.
  await script(`belge.satirEkle(card, 2).then(() => belge.satirEkle(card, 1))`);
  expect(script('[belge instanceof SaleDocument, belge.stok_listesi.length]')).toEqual([true, 2]);
  const book = (from: string, isDelete = false) =>
    script(`dbShell.sqlBatch(${from}.getirBakiyeGuncellemeBatch(${isDelete}))`);
  // Both lines are booked together: 2 + 1 pieces leave the stock at -3, and at 118 apiece the
  // customer owes 354.
  await book('belge');
  expect(await figures()).toEqual({ miktar: -3, bakiye: 354 });

  // Made from what was stored, it knows what it has booked.
  await script(`globalThis.kayit = new BaseDocument(JSON.parse(JSON.stringify(belge.evrak)))`);
  expect(script('[kayit.ilk_miktarlar, kayit.ilk_yekun]')).toEqual([{ S1: 3 }, 354]);
  // The lines now hold 1 + 1 pieces. Only the difference from what was booked may be applied: one
  // piece back makes -2, and 118 less makes 236.
  await script('kayit.satirMiktarDegistir(0, 1)');
  await book('kayit');
  expect(await figures()).toEqual({ miktar: -2, bakiye: 236 });
  // Deleting takes back what stands booked by now, 2 pieces and 236, so both figures end at zero.
  await book('kayit', true);
  expect(await figures()).toEqual({ miktar: 0, bakiye: 0 });

  script(`(() => {
    const standard = SaleDocument.prototype.satirToplamHesapla;
    SaleDocument.prototype.satirToplamHesapla = function (satir) {
      satir.iskonto_oran1 = satir.miktar >= 10 ? 50 : 0;
      standard.call(this, satir);
    };
  })()`);
  // The method was put on the prototype of the imported class, which the other tests share.
  onTestFinished(() => void Reflect.deleteProperty(SaleDocument.prototype, 'satirToplamHesapla'));
  await script('belge.satirMiktarDegistir(0, 10)');
  // Ten pieces reach the discount of 50 percent and the single one doesn't: 10 × 100 / 2 + 100 =
  // 600.
  expect(script('belge.dip_toplam.ara_toplam')).toBe(600);
  expect(() => script('belge.getirBakiyeGuncellemeBatch = () => []')).toThrow("can't be changed");
  expect(() => script('belge.ilk_yekun = 0')).toThrow("can't be changed");
  expect(() => script('new SaleDocument({ modul_tip: 99 })')).toThrow('99');
  const sums = `new BaseDocument({ ticaret_turu: 0, stok_listesi: belge.stok_listesi }).dip_toplam`;
  expect(script(sums)).toMatchObject({ ara_toplam: 600 });
});

test('a function that a script declares stays its own, or takes the place of the operation', () => {
  const heard = vi.fn();
  Object.assign(globalThis, { heard });
  publishOperations();
  // Declared at the top level of a classic script, a function becomes a global property that can't
  // be configured, and takes the place of the published getter. Code from new Function would keep
  // it local.
  runInThisContext(`function titleCase() { return 'own'; }
    function anamenuyetkileri() { heard('menu'); }`);
  // Publishing again finds those fixed properties. It leaves both names alone, but hands the
  // replaceable anamenuyetkileri to the program, so drawMenu calls the script's version.
  publishOperations();
  drawMenu();
  expect(heard).toHaveBeenCalledExactlyOnceWith('menu');
  expect(script('titleCase()')).toBe('own');
});

test('a stored script that nobody has signed is not run, and the log names it', async () => {
  await openMemoryStore();
  await db.run("INSERT INTO EXECUTABLES (id, code) VALUES (7, 'globalThis.heard = 7')");
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  await loadExecutables();
  expect(log.mock.calls).toEqual([[expect.stringContaining('script 7')]]);
  // The global still holds what an earlier test left there, so the check is against 7 and not for
  // undefined.
  expect(script('heard')).not.toBe(7);
});

test('no two subjects publish the same name', () => {
  const subjects = import.meta.glob<object>(['../scripts/*.ts', '!../scripts/*.test.ts'], {
    eager: true,
  });
  // Names are published one after the other on the same global object, so the later of two equal
  // ones would silently take over.
  const names = Object.values(subjects).flatMap(Object.keys);
  expect(names.filter((name, n) => names.indexOf(name) !== n)).toEqual([]);
});
