const injected = new Map<string, CSSStyleSheet>();

/** Replaces the page's rules of this id. The content security policy lets no style element apply. */
export function injectCSS(id: string, css: string): void {
  const sheet = injected.get(id) ?? new CSSStyleSheet();
  sheet.replaceSync(css);
  if (!injected.has(id)) document.adoptedStyleSheets.push(sheet);
  injected.set(id, sheet);
}
