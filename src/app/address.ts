import { HAS_DESK } from '../base/settings';
import type { UserKey } from '../domain/user';
import { ceviriGetir } from '../languages';
import { showAlert } from '../ui/dialogs';
import { navigate } from '../ui/screen';
import { anamenuyetkileri } from '../zpages/workgroup';
import { ayarlarGiris } from './panel';
import { texts } from './texts';

interface Addressed {
  path: string;
  /** The right of the menu entry that makes the same documents. */
  right?: UserKey;
}

const START = '/zpages/older_start/';

/** The screens to which no menu leads. No others: an address must not get past a right or a password. */
const ADDRESSED = new Map<string, Addressed>([
  ['sekmeli-satis', { path: `${START}tabs`, right: 'yetki_tahsilatli_satis' }],
  ['kartli-satis', { path: `${START}saleCards`, right: 'yetki_satis' }],
  ['kartli-tahsilatli-satis', { path: `${START}collectedCards`, right: 'yetki_tahsilatli_satis' }],
  ['kartli-sube-siparis', { path: `${START}orderCards`, right: 'yetki_sube_siparis' }],
  ['sayim-listesi', { path: `${START}countList`, right: 'yetki_depo_sayim' }],
  ...(HAS_DESK ? ([['hava-alani', { path: '/zpages/hava_alani/arac/' }]] as const) : []),
]);

/** Printers of one kind of paper each, named as their pages. */
const PRINTER_PAGES = new Set(
  `deposevk ekstre etiket evrak_etiket fatura gunluk_ozet iade_fatura iade_irsaliye irsaliye makbuz
    malkabul siparis`.split(/\s+/),
);

/** Opens the screen that `/?ekran=<name>` names, over the main menu. */
export async function openAddressed(name: string): Promise<void> {
  const paper = name.replace(/^yazici-/, '').replaceAll('-', '_');
  if (name.startsWith('yazici-') && PRINTER_PAGES.has(paper)) {
    return ayarlarGiris(`/zpages/ayarlar/yazici_${paper}/`);
  }
  const screen = ADDRESSED.get(name);
  if (!screen) return showAlert(ceviriGetir(texts.noSuchScreen));
  const { path, right } = screen;
  if (right && !anamenuyetkileri().some(({ rights }) => rights.includes(right))) {
    return showAlert(ceviriGetir(texts.noRightToScreen));
  }
  navigate(path);
}
