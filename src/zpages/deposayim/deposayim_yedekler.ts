/*
 * Lists the saved count backups and lets the user continue or delete one. A tapped row asks for
 * the action: continuing confirms, rebuilds the document with `resume`, checks the rights and
 * opens the editor, while deleting confirms, removes the backup and loads the list again.
 */
import { html } from 'lit-html';
import { openEditor } from '../../flow/editor';
import { hasLostRight } from '../../flow/rights';
import { resumable, resume } from '../../kinds/warehouse/count/resume';
import { type CountBackup, deleteBackup } from '../../store/documents/draftBackups';
import { choose } from '../../ui/choose';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { pagedList } from '../../ui/pagedList';
import type { Screen } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import './deposayim_yedekler.less';

const SENT =
  'Bu evrakın önceki hali gönderilmiş. Devam ederseniz satırları yeni bir evrakla ikinci kez işlenir.';

/**
 * Each step can end the flow: a declined question, a backup that gives no document, or a lost
 * right. For a backup that was already sent, `SENT` is added to the question after a blank line.
 */
async function goOn({ id, evrak_tarih, isSent }: CountBackup): Promise<void> {
  const question = `${evrak_tarih} Tarihli Evrak İçeriğiyle Depo Sayıma Devam Etmek İstiyor Musunuz?`;
  if (!(await askConfirm(isSent ? `${question}\n\n${SENT}` : question))) return;
  const document = await covered(() => resume(id));
  if (!document) return showAlert('Bu yedek okunamıyor!');
  // The right depends on the kind of the document, so it is checked once the backup has been read.
  if (!(await hasLostRight(document.kind))) await openEditor(document);
}

/** Counts and consumption documents that can be taken up again. */
const screen: Screen = (page) => {
  const list = pagedList<CountBackup>(page.redraw);
  // `resumable` takes no page index: its whole answer stands as page 0 and later pages are empty,
  // so no row comes twice.
  const load = () =>
    covered(
      () => list.search(async (pageIndex) => (pageIndex === 0 ? resumable() : [])),
      'Yedek Evraklar Listeleniyor...',
    );
  const remove = async ({ id }: CountBackup) => {
    if (!(await askConfirm('Seçili depo sayım yedeğini silmek istediğinize emin misiniz?'))) return;
    await deleteBackup(id);
    await load();
  };
  // The `answer` of an entry is the function itself, so the chosen one runs with the tapped
  // backup. Closing the dialog without a choice gives undefined, and nothing runs.
  const evrakSec = oneAtATime(async (backup: CountBackup) => {
    const action = await choose(
      [
        { icon: 'play', text: 'Sayıma Başla', answer: goOn },
        { icon: 'trash', text: 'Sil', color: 'red', answer: remove },
      ],
      'Depo Sayım Yedek İşlemleri',
    );
    await action?.(backup);
  });
  void load();

  const row = (backup: CountBackup) => html`
    <li>
      <button type="button" class="pick-row backup-row" @click=${() => evrakSec(backup)}>
        <b>${backup.sayim_tanim || '-'}</b><span>${backup.evrak_tarih}</span><span>${backup.depo_adi}</span>
      </button>
    </li>
  `;
  return () => html`
    ${navbar({ title: 'Depo Sayım Yedekler' })}
    <div class="page-content">
      <div class="list-head backup-row quiet"><span>Tanım</span><span>Tarih</span><span>Depo Adı</span></div>
      ${list.draw(row, 'Depo Sayım Yedeği Bulunamadı!')}
    </div>
  `;
};

export default screen;
