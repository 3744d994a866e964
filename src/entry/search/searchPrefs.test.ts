/*
 * Follows the search preferences through their layers: built-in default, the user's setting, then
 * what the device has stored. The steps build on each other, so their order matters.
 */
import { expect, test } from 'vitest';
import { setlocalstorage } from '../../base/storage';
import { glbPelmorUser } from '../../domain/user';
import { getSearchPrefs, setSearchPrefs } from './searchPrefs';

test('stocks are searched as the user is set, until the device is set otherwise', () => {
  expect(getSearchPrefs()).toEqual({ target: '1', criteria: 1 });
  // With a target that does not exist, the typed text would filter nothing.
  glbPelmorUser.varsayilan_arama_filtresi = 7;
  expect(getSearchPrefs().target).toBe('1');
  glbPelmorUser.varsayilan_arama_filtresi = '2';
  expect(getSearchPrefs()).toEqual({ target: '2', criteria: 1 });
  setlocalstorage('search-prefs', '{"criteria":"0"}');
  // Only `criteria` is stored so far, so the target still comes from the user's setting.
  expect(getSearchPrefs()).toEqual({ target: '2', criteria: '0' });
  setSearchPrefs({ ...getSearchPrefs(), target: '0' });
  glbPelmorUser.varsayilan_arama_filtresi = 1;
  // Once the target is stored too, changing the user's setting has no effect.
  expect(getSearchPrefs()).toEqual({ target: '0', criteria: '0' });
});
