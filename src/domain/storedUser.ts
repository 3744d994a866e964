import {
  flushStorage,
  getlocalstorage,
  type StorageValues,
  setlocalstorage,
} from '../base/storage';
import { readSecret, writeSecret } from '../platform/secrets';
import { glbPelmorUser, restoreUser, serializeUser } from './user';

const USER = 'pelmorUser';

/** Merges the stored user record into the built-in one. */
export async function restoreStoredUser(): Promise<void> {
  const [parola, ayarlar_sifre] = await Promise.all([
    readSecret('parola'),
    readSecret('ayarlar_sifre'),
  ]);
  restoreUser(getlocalstorage(USER), {
    ...(parola === undefined ? {} : { parola }),
    ...(ayarlar_sifre === undefined ? {} : { ayarlar_sifre }),
  });
}

/** The record for a transaction with other changes. `storeUser` has to follow. */
export const userValues = (): StorageValues => ({ [USER]: serializeUser() });

/** Stores the whole record; call it after every change. Passwords go to protected storage. */
export async function storeUser(): Promise<void> {
  setlocalstorage(USER, serializeUser());
  await Promise.all([
    writeSecret('parola', glbPelmorUser.parola),
    writeSecret('ayarlar_sifre', glbPelmorUser.ayarlar_sifre),
    flushStorage(),
  ]);
}
