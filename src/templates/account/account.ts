/*
 * Collects who is signed in, the stored time of the last download and the details of the device,
 * and hands them to the shared facts view. The device is awaited first, since its model, version
 * and platform fill three of the rows.
 */
import { getlocalstorage } from '../../base/storage';
import { userText } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { appVersion, readDevice } from '../../platform/device';
import { showFacts } from '../../ui/facts';
import { texts } from './texts';

/** Shows who is signed in, when data last arrived, and which device and version this is. */
export async function showMyAccount(): Promise<void> {
  const { model, version, platform } = await readDevice();
  const rows: readonly [Text, string][] = [
    [texts.accountUser, `${userText('tam_adi')} (${userText('kullanici_adi')})`],
    [words.lastDownload, getlocalstorage('son_veri_tarihi')],
    [texts.accountNumber, userText('musteri_no')],
    [texts.appVersion, appVersion],
    [texts.deviceModel, model],
    [texts.systemVersion, version],
    [texts.platform, platform],
    [texts.serialNumber, userText('deviceUuid')],
  ];
  // Labels are translated here, so the view receives finished strings; the values pass through
  // unchanged.
  await showFacts(
    { title: ceviriGetir(texts.aboutYou) },
    rows.map(([label, value]) => ({ label: ceviriGetir(label), value })),
    { close: ceviriGetir(words.close), color: 'red' },
  );
}
