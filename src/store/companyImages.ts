import { db } from './databases';

/** Stamp and logo of the company, as an image source each. */
export interface CompanyImages {
  sirket_kase: string | null;
  sirket_logo: string | null;
}

/** Undefined when there are none or they cannot be read: a print then leaves them out. */
export async function sirket_images_get(): Promise<CompanyImages | undefined> {
  try {
    return await db.row<CompanyImages>('SELECT sirket_kase, sirket_logo FROM SIRKET_FILES');
  } catch (error) {
    console.error(error);
    return undefined;
  }
}
