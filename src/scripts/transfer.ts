export { btn_veri_indir_nwo } from '../templates/sync/download';
export { syncData } from '../templates/sync/syncMenu';
export { veri_gonder } from '../templates/sync/upload';
export { downloadApk, downloadApk as guncelleme_indir } from '../templates/sync/version';
