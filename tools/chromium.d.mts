/**
 * Takes `CHROMIUM` from the environment unchecked, even for `full`, before searching the path; ''
 * means none was found.
 */
export function findChromium(options?: { full?: boolean }): string;
