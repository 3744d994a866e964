export { btn_veri_indir_nwo } from './download';
export { syncData } from './syncMenu';
export { veri_gonder } from './upload';
export { downloadApk, downloadApk as guncelleme_indir } from './version';
