import { removelocalstorage, type StorageValues, setlocalstorage } from '../../base/storage';
import { storing } from '../../store/documents/documents';

/**
 * Stores at once what an operation hands back, so that the script's next line finds it. Only a document that is being
 * stored goes first: it may change the same values.
 */
export const changeStored = (change: () => StorageValues): void =>
  storing.addShort(() => {
    for (const [key, value] of Object.entries(change())) {
      if (value === undefined) removelocalstorage(key);
      else setlocalstorage(key, value);
    }
  });
