import { account } from './account';
import { document } from './document';
import { editor } from './editor';
import { entry } from './entry';
import { header } from './header';
import { kinds } from './kinds';
import { scan } from './scan';
import { shell } from './shell';
import { sync } from './sync';
import { upload } from './upload';

/** A text in Turkish and in English; an empty English text shows the Turkish one. */
export interface Text {
  readonly tr: string;
  readonly en: string;
}

export const languages = {
  ...shell,
  ...account,
  ...sync,
  ...upload,
  ...document,
  ...entry,
  ...scan,
  ...header,
  ...editor,
  ...kinds,
} as const satisfies Record<string, Text>;

export type TextKey = keyof typeof languages;
export type Language = 'tr' | 'en';

export let selected_lang: Language = 'tr';

/** One run of the application speaks one language: it is chosen before the first screen. */
export function setLanguage(code: string): void {
  selected_lang = code === 'en' ? 'en' : 'tr';
}

export function ceviriGetir(key: TextKey): string {
  const text: Text = languages[key];
  return text[selected_lang] || text.tr;
}

/** What a picker field shows while nothing is chosen; screens test for it. */
export const emptyPicker = (): string => `***${ceviriGetir('select')}***`;
export const allCustomers = (): string => `***${ceviriGetir('allCustomers')}***`;
