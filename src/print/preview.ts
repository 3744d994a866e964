import { formatYYYYMMDDTIME } from '../base/dates';
import type { Design } from './designs';
import { type FixedLayout, printinvoice, printinvoice2, printtransfer } from './fixed/catalogues';
import { renderFixed } from './fixed/render';
import { outputText, type PrintJob, TEXT } from './job';
import { recordOfSale } from './record/builders';
import { readPrinted } from './record/stored';
import type { PrintRecord } from './record/values';
import { PRINT_TARGETS as T } from './targets';
import type { TemplateDesign } from './template/design';
import { asPrinted, LINE_FEED, testprinthtml } from './template/html';

/** Stands for any kind of document: its lines are payment entries as well. */
function sampleRecord(): PrintRecord {
  const stok_listesi = [1, 2].map((n) => ({
    stok_kodu: `S00${n}`,
    stok_adi: `Örnek Ürün ${n}`,
    birimadi: 'ADET',
    miktar: n,
    fiyat: 100,
    doviz_sembol: 'TL',
  }));
  const now = formatYYYYMMDDTIME(new Date());
  const evrak = readPrinted({
    stok_listesi,
    seri_no: 'A',
    sira_no: 1,
    // As the start page writes it: the rules of a design compare it as a text.
    normal_iade: '0',
    evrak_turu: '0',
    evrak_tarihi: now,
    evrak_saat: now.slice(-8),
    cari_adres: 'Örnek Cad. No: 1',
  });
  const record = recordOfSale(evrak, {
    cari_kodu: '120.001',
    cari_adi: 'Örnek Cari',
    vergi_dairesi: 'Merkez',
    vergi_numarasi: '1234567890',
    bakiye: 1000,
    onceki_bakiye: 700,
    is_efatura: 0,
    adres: '',
  });
  return {
    ...record,
    prods: record.prods.map((line) => ({
      ...line,
      prodbirim: line.birim,
      odemetipi: 0,
      evrak_cinsi: 0,
      tutar: line.prodtotal,
      meblag: line.prodtotal,
    })),
    sourcestoragename: 'Merkez Depo',
    targetstoragename: 'Araç Depo',
  };
}

function layoutOf(hedef_yazici: number): FixedLayout {
  if (hedef_yazici === T.makbuz.hedef_yazici) return printinvoice2(true);
  return hedef_yazici <= T.malkabul.hedef_yazici ? printinvoice : printtransfer;
}

const withoutPictures = (job: PrintJob): string =>
  outputText(job.filter(({ type }) => type === TEXT));

export interface PreviewLine {
  markup: string;
  alignment: string;
}

/** A design filled with a sample document, line by line. */
export function previewLines(design: Design, hedef_yazici: number): PreviewLine[] {
  if ('fixed' in design) {
    // Without the printer's own commands; the initialise command is left, and is cut off.
    const sayfa = { ...design.fixed.sayfa, sayfasonuislemi: undefined, yazicitip: undefined };
    const job = renderFixed(layoutOf(hedef_yazici), { ...design.fixed, sayfa }, sampleRecord());
    const lines = withoutPictures(job).slice(2).split('\n');
    return lines.map((line) => ({ markup: asPrinted(line), alignment: 'left' }));
  }
  return templateLines(sampleRecord(), design.template);
}

/** A record in a template design, line by line. */
export function templateLines(record: PrintRecord, design: TemplateDesign): PreviewLine[] {
  let alignment = 'left';
  const lines = withoutPictures(testprinthtml(record, design)).split(LINE_FEED);
  return lines.map((markup) => {
    // As on a printer, an alignment holds for whole lines until the next one comes.
    alignment = /<span style="text-align: (\w+)/.exec(markup)?.[1] ?? alignment;
    return { markup, alignment };
  });
}
