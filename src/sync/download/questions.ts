import * as v from 'valibot';
import { anyList, asNumber, json } from '../../base/schemas';
import { type Reply, readReply } from '../../domain/reply';
import { userNumber } from '../../domain/user';
import { PelmorAPI } from '../online/api';
import { Stop } from './stop';

/* What the back office is asked before a download begins. */

const WaitingDocs = v.object({
  data: json(
    v.array(
      v.object({
        kullanici_bekleyen_evrak_var_mi: asNumber,
        herhangi_bekleyen_evrak_var_mi: asNumber,
      }),
    ),
  ),
});
const ForbiddenTypes = v.object({ data: json(anyList) });

const OWN = 'kullanici_bekleyen_evrak_var_mi';
const ANY = 'herhangi_bekleyen_evrak_var_mi';

interface Policy {
  /** Whose documents count. */
  flag: typeof OWN | typeof ANY;
  /** The user may go on all the same. */
  asks?: true;
  text: string;
}

/** By the setting `bekleyen_evrak_uyari`. */
const POLICIES: Readonly<Record<number, Policy>> = {
  1: {
    flag: OWN,
    text: 'Gönderilen Evraklar Sisteme Şu Anda Kaydediliyor. Lütfen Daha Sonra Tekrar Deneyiniz.',
  },
  2: {
    flag: OWN,
    asks: true,
    text: 'Gönderilen Evraklar Sisteme Şu Anda Kaydediliyor. Yine de Veri İndirmeyi Kabul Ediyor Musunuz?',
  },
  3: { flag: ANY, text: 'Sisteme Kaydedilen Evraklar Var. Lütfen Daha Sonra Tekrar Deneyiniz.' },
  4: {
    flag: ANY,
    asks: true,
    text: 'Sisteme Kaydedilen Evraklar Var. Yine de Veri İndirmeyi Kabul Ediyor Musunuz?',
  },
};

/** Stops or asks, as the user's setting says, while the back office is still booking documents. */
export async function veri_indirebilir_mi(
  confirm: (question: string) => Promise<boolean>,
): Promise<void> {
  const policy = POLICIES[userNumber('bekleyen_evrak_uyari')];
  if (!policy) return;
  const { body } = await askServer(PelmorAPI.GetWaitingDocs, WaitingDocs);
  if (body?.data[0]?.[policy.flag] !== 1) return;
  if (!policy.asks) throw new Stop(policy.text);
  if (!(await confirm(policy.text))) throw new Stop();
}

/** The data sets that this user doesn't get. */
export const askForbiddenTypes = () => askServer(PelmorAPI.GetForbiddenDataTypes, ForbiddenTypes);

/** No record that waits can upset this question: whoever leaves it without an answer is down altogether. */
export const isOfficeThere = async (): Promise<boolean> =>
  (await askForbiddenTypes()).body !== undefined;

/** A failed request gives a reply without a body. */
async function askServer<Schema extends v.GenericSchema>(
  ask: () => Promise<{ data?: unknown }>,
  schema: Schema,
): Promise<Reply<v.InferOutput<Schema>>> {
  const answer = await ask().catch(() => undefined);
  return readReply(answer?.data, schema);
}
