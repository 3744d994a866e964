/** Runs before a page comes into view; false keeps it from opening. */
export type PageEntry = () => boolean | Promise<boolean>;

/** What single pages need checked or set each time they are entered, by page name. */
export const pageEntries = new Map<string, PageEntry>();

export async function enterPage(name: string): Promise<boolean> {
  const entry = pageEntries.get(name);
  return entry ? entry() : true;
}
