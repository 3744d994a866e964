import { html } from 'lit-html';
import { getlocalstorage } from '../../base/storage';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { downloadState } from '../../sync/download/download';
import { languageSelect } from '../../templates/account/languageSelect';
import { showAlert } from '../../ui/dialogs';
import { listButton } from '../../ui/listButton';
import { navbar } from '../../ui/navbar';
import { navigate, type Screen } from '../../ui/screen';
import { texts } from './texts';

const ayarlar: Screen = () => () =>
  html`
  ${navbar({ title: ceviriGetir(words.settings) })}
  <div class="page-content">
    <div class="block-title">${ceviriGetir(texts.parametricSettings)}</div>
    <div class="list list-strong inset"><ul>${languageSelect()}</ul></div>
    <div class="block-title">${ceviriGetir(texts.developerSettings)}</div>
    <div class="list list-strong inset">
      <ul>
        ${listButton('circle-info', ceviriGetir(texts.downloadDetails), () =>
          showAlert(
            downloadState.running ? downloadState.text : getlocalstorage('veri_indir_durum'),
            ceviriGetir(words.error),
          ),
        )}
        ${listButton('cloud-arrow-down', ceviriGetir(texts.downloadSelected), () =>
          navigate('/zpages/ayarlar/ayarlar_ozel_veri'),
        )}
      </ul>
    </div>
  </div>
`;

export default ayarlar;
