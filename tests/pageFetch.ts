/** `fetch` as a page of this address has it in a browser, with the cookies that its server has set. */
export function pageFetch(page: URL, cookie = '', fetch = globalThis.fetch): typeof fetch {
  const kept = new Map<string, string>();
  const keep = (set: string) => {
    const [pair = ''] = set.split(';');
    kept.set(pair.replace(/=.*/, ''), pair);
  };
  keep(cookie);
  return async (url, init = {}) => {
    const headers = { ...init.headers, origin: page.origin, cookie: [...kept.values()].join('; ') };
    const response = await fetch(new URL(String(url), page), { ...init, headers });
    response.headers.getSetCookie().forEach(keep);
    return response;
  };
}
