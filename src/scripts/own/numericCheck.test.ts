/*
 * Records alerts and focus calls in one shared list, so that the expected arrays check their order
 * as well as their content.
 */
import { expect, test, vi } from 'vitest';
import { valideteNumaricValue } from './numericCheck';

/**
 * `vi.mock` is hoisted above ordinary declarations, so the list its factory uses is hoisted too.
 */
const seen = vi.hoisted((): string[] => []);
vi.mock('../../ui/dialogs', () => ({ showAlert: async (text: string) => seen.push(await text) }));
vi.stubGlobal('document', {
  getElementById: (id: string) => ({ focus: () => seen.push(`#${id}`) }),
});

test.each([
  ['', ['Tutar boş geçilemez!', '#tutar', 'Tutar numerik bir değer olmalı!', '#tutar']],
  [-5, ['Tutar sıfırdan büyük olmalı!', '#tutar']],
  ['0', ['Tutar boş geçilemez!', '#tutar']],
  ['abc', ['Tutar numerik bir değer olmalı!', '#tutar']],
  ['3', []],
])('%j: the field gets the focus after each alert', async (value, expected) => {
  await valideteNumaricValue('Tutar', value, 'tutar');
  // `splice(0)` also empties the list for the next case.
  expect(seen.splice(0)).toEqual(expected);
});
