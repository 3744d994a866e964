/** `fetch` as a page of this address has it in a browser, with the cookies that its server has set. */
export function pageFetch(page: URL, cookie = '', fetch = globalThis.fetch): typeof fetch {
  let kept = cookie.replace(/;.*/, '');
  return async (url, init = {}) => {
    const headers = { ...init.headers, origin: page.origin, cookie: kept };
    const response = await fetch(new URL(String(url), page), { ...init, headers });
    kept = response.headers.getSetCookie()[0]?.replace(/;.*/, '') ?? kept;
    return response;
  };
}
