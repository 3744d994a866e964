import { getlocalstorage } from '../../base/storage';
import { userText } from '../../domain/user';
import { ceviriGetir, type TextKey } from '../../languages';
import { appVersion, readDevice } from '../../platform/device';
import { showFacts } from '../../ui/facts';

/** Shows who is signed in, when data last arrived, and which device and version this is. */
export async function showMyAccount(): Promise<void> {
  const { model, version, platform } = await readDevice();
  const rows: readonly [TextKey, string][] = [
    ['accountUser', `${userText('tam_adi')} (${userText('kullanici_adi')})`],
    ['lastDownload', getlocalstorage('son_veri_tarihi')],
    ['accountNumber', userText('musteri_no')],
    ['appVersion', appVersion],
    ['deviceModel', model],
    ['systemVersion', version],
    ['platform', platform],
    ['serialNumber', userText('deviceUuid')],
  ];
  await showFacts(
    { title: ceviriGetir('aboutYou') },
    rows.map(([label, value]) => ({ label: ceviriGetir(label), value })),
    { close: ceviriGetir('close'), color: 'red' },
  );
}
