/*
 * What a build may set. Each comes from an environment variable of the build (or a .env file) and has
 * a default, so that a plain build runs.
 */

declare global {
  interface ImportMetaEnv {
    /** Password of the settings entry until the server sends the company's own. */
    readonly VITE_SETTINGS_PASSWORD?: string;
    readonly VITE_DEMO_NUMBER?: string;
    readonly VITE_DEMO_PASSWORD?: string;
    /** host[:port] of the demo back office; empty: the server that served the application. */
    readonly VITE_DEMO_SERVER?: string;
    /** "true" sends every request over HTTPS, "false" none; else the device decides. */
    readonly VITE_SECURE_CONNECTION?: string;
    /** Public key (SPKI, base64) of whoever may send scripts; empty: none are run. */
    readonly VITE_SCRIPT_KEY?: string;
    /** Scheme and host of the map service that shows the way to a customer. */
    readonly VITE_MAP_SERVICE?: string;
    /** Allows deleting the daily summary; empty: nobody may. */
    readonly VITE_RESTORE_PASSWORD?: string;
    /** Base address of the service that creates accounts; empty: the demo's. */
    readonly VITE_ACCOUNT_SERVICE?: string;
    /** host[:port] of the device-management service; empty: the demo's. */
    readonly VITE_DEVICE_SERVICE?: string;
    /** Where the airport's vehicle desk is; empty: the build has none. */
    readonly VITE_DESK_ADDRESS?: string;
  }
}

export const SETTINGS_PASSWORD = import.meta.env.VITE_SETTINGS_PASSWORD ?? '1234567';

export const DEMO_NUMBER = import.meta.env.VITE_DEMO_NUMBER ?? '10001';
export const DEMO_PASSWORD = import.meta.env.VITE_DEMO_PASSWORD ?? 'demo12345';

export function demoServerAddress(): string {
  return import.meta.env.VITE_DEMO_SERVER || (globalThis.location?.host ?? '');
}

/** The build names a demo of its own; else there is one where the page's server plays it. */
export const NAMES_DEMO = Boolean(import.meta.env.VITE_DEMO_SERVER);
export const NAMES_ACCOUNT_SERVICE = Boolean(import.meta.env.VITE_ACCOUNT_SERVICE);

export const accountServiceAddress = (): string =>
  import.meta.env.VITE_ACCOUNT_SERVICE || `http://${demoServerAddress()}`;

export const deviceServiceHost = (): string =>
  import.meta.env.VITE_DEVICE_SERVICE || demoServerAddress();

export const glb_restore_password = import.meta.env.VITE_RESTORE_PASSWORD ?? '';

/** Undefined where the build leaves it open. */
export const IS_SECURE_CONNECTION = import.meta.env.VITE_SECURE_CONNECTION
  ? import.meta.env.VITE_SECURE_CONNECTION === 'true'
  : undefined;

export const SCRIPT_KEY = import.meta.env.VITE_SCRIPT_KEY ?? '';

export const MAP_SERVICE = import.meta.env.VITE_MAP_SERVICE ?? 'https://www.google.com';

/** The address on the desk's receipts for buyers who give none. */
export const pesin_musteri_adresi = import.meta.env.VITE_DESK_ADDRESS ?? '';
export const HAS_DESK = pesin_musteri_adresi !== '';

/** Title of native alerts, name of the folder of the backups and beginning of their file names. */
export const application_name = 'Korvend';

/** Base name of the master database file. */
export const database_name = 'PELMOR';

/** The build talks to the demo and test editions of the payment terminal's app. */
export const IS_DEV_MODE = import.meta.env.VITE_IS_DEV_MODE === '1';
