/** A text in both languages, or a plain string for one that is Turkish in either. */
export type Text = string | { readonly tr: string; readonly en: string };

/** The texts of a subject. They stand in its folder, as `texts.ts`, and are loaded with its code. */
export type Texts = Readonly<Record<string, Text>>;

export type Language = 'tr' | 'en';

export let selected_lang: Language = 'tr';

/** One run of the application speaks one language: it is chosen before the first screen. */
export function setLanguage(code: string): void {
  selected_lang = code === 'en' ? 'en' : 'tr';
}

export const ceviriGetir = (text: Text): string =>
  typeof text === 'string' ? text : text[selected_lang];
