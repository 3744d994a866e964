export { getSunucuAdresi } from './request';
export { veri_gonder_tt } from './upload/documentUpload';
