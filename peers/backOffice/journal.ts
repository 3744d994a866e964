import { isRecord } from '../../src/base/payload';
import type { O_EVRAK_TIPI } from '../../src/domain/enums';
import type { BackOfficeUser } from './data/users';
import type { Wholesaler } from './data/wholesaler';
import { type Json, number, text } from './values';

/** A document that the back office has booked. */
export interface Received {
  uuid: string;
  tip: string;
  kullanici_adi: string;
  /** How often it was sent. It is booked once. */
  arrivals: number;
  /** Sent again with other contents: something the terminal must never do. */
  altered: boolean;
  /** Another document of its kind already had its series and number. */
  sameNumber: boolean;
  evrak: Json;
}

/** A document that was sent back and has not been booked since. */
interface Refused {
  tip: string;
  objection: string;
  evrak: Json;
}

export interface DocumentKind {
  tip: O_EVRAK_TIPI;
  /** Why an accountant would not book it; nothing when all is well. */
  objection(evrak: Json): string | undefined;
  book?(evrak: Json): void;
}

/** A count has a number and a round. */
const NUMBER = ['seri_no', 'sira_no', 'sayim_evrak_no', 'sayim_sira_no'];

/** A sale with collection holds its sale one level down. */
export const headerOf = (evrak: Json): Json => (isRecord(evrak.satis) ? evrak.satis : evrak);

/** The next terminal that signs in goes on after the last number. */
function advanceSeries(user: BackOfficeUser, header: Json) {
  const record: Json = { ...user };
  for (const key of Object.keys(record)) {
    const seri = text(record[key]);
    if (!key.startsWith('seri_') || key.endsWith('1') || !seri) continue;
    const used = key.endsWith('_belgeno')
      ? text(header.belge_no).startsWith(seri) && number(text(header.belge_no).slice(seri.length))
      : text(header.seri_no) === seri && number(header.sira_no);
    if (used && used > number(record[`${key}1`])) Object.assign(user, { [`${key}1`]: used });
  }
}

export type Journal = ReturnType<typeof createJournal>;

/** The documents that have arrived. Each is booked once, however often it is sent. */
export function createJournal(wholesaler: Wholesaler) {
  const received = new Map<string, Received>();
  const refused = new Map<string, Refused>();
  const numbers = new Set<string>();

  return {
    received: () => [...received.values()],
    refused: () => [...refused.values()],

    /** True: the terminal may forget it. */
    take(kind: DocumentKind, { kullanici_adi }: BackOfficeUser, sent: Json): boolean {
      const { pelmor_evrak_id: _, aktarim_durum: __, ...evrak } = sent;
      const { tip } = kind;
      const uuid = text(evrak.uuid);
      const known = received.get(uuid);
      if (known) {
        known.arrivals++;
        known.altered ||= JSON.stringify(known.evrak) !== JSON.stringify(evrak);
        return true;
      }
      const objection = uuid === '' ? 'no uuid' : kind.objection(evrak);
      if (objection) {
        refused.set(uuid, { tip, objection, evrak });
        return false;
      }
      refused.delete(uuid);
      const header = headerOf(evrak);
      const inSeries = [tip, ...NUMBER.map((it) => text(header[it]))].join('|');
      const sameNumber = numbers.has(inSeries);
      numbers.add(inSeries);
      kind.book?.(evrak);
      // The demo's accounts share their series.
      for (const user of wholesaler.users) {
        for (const part of [header, evrak.tahsilat].filter(isRecord)) advanceSeries(user, part);
      }
      received.set(uuid, {
        uuid,
        tip,
        kullanici_adi,
        arrivals: 1,
        altered: false,
        sameNumber,
        evrak,
      });
      return true;
    },
  };
}
