import districtLines from './il_ilce.tsv?raw';
import officeLines from './vergi_daireleri.tsv?raw';

/* Turkey's provinces, districts and tax offices. 75 KB: import this module on first use. */

export interface TaxOffice {
  taxoffice: string;
  /** The province's plate code times 1000, plus the office's number. */
  taxofficecode: number;
}

function grouped<T>(lines: string, read: (cells: string[]) => [string, T]): Map<string, T[]> {
  const groups = new Map<string, T[]>();
  for (const line of lines.trim().split(/\r?\n/)) {
    const [key, value] = read(line.split('\t'));
    groups.set(key, [...(groups.get(key) ?? []), value]);
  }
  return groups;
}

const districts = grouped(districtLines, ([il = '', ilce = '']) => [il, ilce]);

const offices = grouped<TaxOffice>(officeLines, ([il, ilce, code, taxoffice = '']) => [
  `${il}-${ilce}`,
  { taxoffice, taxofficecode: Number(code) },
]);

/** The provinces in the order of their plate codes, each with its districts. */
export const getIlIlceMap = (): ReadonlyMap<string, readonly string[]> => districts;

/** A district's own offices. Many have none and are served by those of their province's "MERKEZ". */
export const vergiDaireleriGetir = (il: string, ilce: string): TaxOffice[] => [
  ...(offices.get(`${il}-${ilce}`) ?? []),
];
