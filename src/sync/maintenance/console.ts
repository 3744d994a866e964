import * as v from 'valibot';
import { asText, json } from '../../base/schemas';
import { postToBackOffice } from '../request';

const Verdict = json(v.object({ status: v.boolean(), error_message: asText }));

/** Why the back office does not take this console password; undefined when it does. */
export async function consoleRefusal(pass: string): Promise<string | undefined> {
  try {
    const body = { cloudUri: '', pass };
    const reply = await postToBackOffice('pelmor_konsol_sifre_kontrol', body, { timeout: 30_000 });
    const { status, error_message } = v.parse(Verdict, reply);
    return status ? undefined : error_message;
  } catch {
    return 'Sunucuyla iletişim sağlanamadı!';
  }
}
