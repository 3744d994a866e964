// Servers are named by the user, so requests may go anywhere; code comes from here alone. Signed
// scripts of the back office run from a blob.
export const POLICY = [
  "default-src 'none'",
  "base-uri 'none'",
  "script-src 'self' 'wasm-unsafe-eval' blob:",
  "worker-src 'self'",
  "style-src 'self'",
  "img-src 'self' data: blob: http: https:",
  "font-src 'self' data:",
  "media-src 'self' blob:",
  "manifest-src 'self'",
  'connect-src * ws: wss:',
].join('; ');

/** As a header the policy also binds the workers, and can forbid other pages to frame this one. */
export const POLICY_HEADERS = {
  'Content-Security-Policy': `${POLICY}; frame-ancestors 'none'`,
  'Referrer-Policy': 'same-origin',
  'X-Content-Type-Options': 'nosniff',
};
