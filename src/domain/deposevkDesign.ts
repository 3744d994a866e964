/** One field of a fixed-layout print design. */
export interface DesignField {
  type: string;
  /**
   * Set on the date field, whose own text stays empty.
   */
  spec_type?: string;
  text: string;
  row: number;
  col: number;
  is_bold: boolean;
  is_word_wrap: boolean;
  word_alignment: number;
  /**
   * Missing on labels, and 0 on the two warehouse names, which wrap.
   */
  field_length?: number;
  is_dbl_height: boolean;
  is_dbl_width: boolean;
  is_small_font_size: boolean;
  alignment: number;
}

export interface FixedDesign {
  sayfa: { sayfasonuislemi: number; tasarimtipi: string; kagitform: number };
  kurallar: unknown[];
  oruntuler: unknown[];
  /**
   * Readonly<FixedDesign> guards only the reference to this list, not its content. A copy that
   * gets rows needs a list of its own, or the shared design would grow with it.
   */
  alanlar: DesignField[];
}

/**
 * Gives every required member a plain default, so that an entry states only what differs;
 * spec_type and field_length stay missing unless given.
 */
function field(
  type: string,
  row: number,
  col: number,
  particular: Partial<DesignField> = {},
): DesignField {
  // The order matters: particular is spread last, so its is_bold: true wins over the false above
  // it.
  return {
    type,
    text: '',
    row,
    col,
    is_bold: false,
    is_word_wrap: false,
    word_alignment: 0,
    is_dbl_height: false,
    is_dbl_width: false,
    is_small_font_size: false,
    alignment: 0,
    ...particular,
  };
}

/** The design of the planned-transfer preview. The preview adds its rows to a copy. */
export const SEVK_DOC_TASARIM: Readonly<FixedDesign> = {
  sayfa: { sayfasonuislemi: 1, tasarimtipi: '202', kagitform: 80 },
  kurallar: [],
  oruntuler: [],
  alanlar: [
    field('text', 1, 0, { text: 'Tarih       : ', is_bold: true }),
    field('text', 1, 12, { spec_type: 'deposevkpreview_datetime' }),
    field('text', 2, 0, { text: 'Kaynak Depo : ', is_bold: true }),
    field('sourcestoragename', 2, 14, { is_word_wrap: true, field_length: 0 }),
    field('text', 3, 0, { text: 'Hedef Depo  : ', is_bold: true }),
    field('targetstoragename', 3, 14, { is_word_wrap: true, field_length: 0 }),
    field('prodname', 5, 0, { field_length: 25 }),
    field('prodcount', 5, 30, { word_alignment: 1, field_length: 8 }),
    field('prodbirim', 5, 39, { field_length: 8 }),
  ],
};
