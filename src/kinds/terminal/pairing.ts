import { ODEME_CINSI } from '../../domain/enums';
import { type UserKey, userNumber } from '../../domain/user';
import type { Refusal } from '../../flow/kind';
import { hasDriver, PairDevice } from '../../services/terminal/driver';
import { boxFor } from '../../services/terminal/payments';
import { choose } from '../../ui/choose';
import { covered } from '../../ui/waiting';

export const hasTerminal = (): boolean => userNumber('plasiyer_pavopay_cihaz_id') !== 0;

export const missingCardBox = (): Refusal | undefined =>
  boxFor(ODEME_CINSI['Kredi Kartı'])
    ? undefined
    : {
        refused:
          "PavoPay'de tanımlı ödeme tiplerinin kasa tarafından tanınması gerekmektedir! Lütfen sistem yöneticinize danışınız.",
      };

/** The wording of voids and of sales with collection. */
export const NOT_PAIRED = 'Tanımlanamayann PavoPay Eşleştirme Hatası';

export async function pair(
  refused = 'Tanımlanamayan PavoPay Eşleştirme Hatası',
): Promise<Refusal | undefined> {
  const result = await covered(PairDevice, 'Pavopay ile Bağlantı Sağlanıyor...');
  if (result.status) return undefined;
  return { refused: result.refused ? `${refused}\n${result.error_message}` : refused };
}

/** For a start page: the first one of a run shows whether the terminal is in reach. */
export const pairOnce = async (): Promise<Refusal | undefined> =>
  hasTerminal() && !hasDriver() ? pair('Pavopay Bağlantısı Sağlanamadı!') : undefined;

/** Whether the right allows money to be taken on the terminal only. */
export const needsTerminal = (right: UserKey): boolean => hasTerminal() && userNumber(right) === 1;

/** Whether money is taken on the terminal: the right says 1 or 0, or leaves it to the user. */
export async function choosesTerminal(right: UserKey): Promise<boolean | undefined> {
  if (!hasTerminal() || userNumber(right) === 0) return false;
  if (needsTerminal(right)) return true;
  return choose(
    [
      { icon: 'credit-card', text: 'PavoPay ile Ödeme Al', answer: true },
      { icon: 'mobile-screen', text: 'Korvend ile Ödeme Al', answer: false },
    ],
    'Ödeme Aracı Seçimi',
  );
}
