/** Has a screen reader say this, once it has finished what it is saying. */
export function announce(text: string): void {
  const region = globalThis.document?.getElementById('announcer');
  if (region) region.textContent = text;
}
