const FOLDER = '/zpages/pelmor_depo/satispazaryeri';

export const PAGES = {
  /** The live orders. */
  start: `${FOLDER}/satispazaryerionline/`,
  list: `${FOLDER}/satispazaryeri/`,
  filter: `${FOLDER}/satispazaryerifiltre/`,
};

/** In place of a row's id: the sale that was just completed. */
export const JUST_COMPLETED = -1;

export const codePage = (doc_id: number): string => `${FOLDER}/pazaryeri_qr_view/${doc_id}`;
