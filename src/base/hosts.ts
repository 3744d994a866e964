const PRIVATE = [
  // Names that only the network itself can resolve.
  /^[^.:]+$/,
  /\.(localhost|local|lan|internal|home\.arpa)$/,
  /^(127|10|192\.168|169\.254|172\.(1[6-9]|2\d|3[01]))\.[\d.]+$/,
  /^\[(::1\]|f[cd]..:|fe[89ab].:)/,
];

/** Whether an address, as users type it, lies in a private network. */
export function isPrivate(address: string): boolean {
  const url = `http://${address}`;
  if (!URL.canParse(url)) return false;
  const { hostname } = new URL(url);
  return PRIVATE.some((pattern) => pattern.test(hostname));
}
