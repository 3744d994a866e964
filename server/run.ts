/*
 * Reads the settings, starts the server through the function it is handed, and only then follows
 * the certificate for that running server. An Error on the way is printed, and the process ends
 * with code 1.
 */
import { followCertificate, readTls } from './certificate';
import type { Listening, ServerSettings } from './server';
import { readSettings } from './settings';

/** Starts a server with the settings of the environment; says where it is, or why not, and ends. */
export async function run(
  root: string,
  start: (settings: ServerSettings) => Promise<Listening>,
): Promise<Listening> {
  try {
    const settings = readSettings(process.env);
    const listening = await start({ root, ...settings });
    console.log(`Korvend: ${listening.url}`);
    const { warning } = readTls(process.env);
    if (warning) console.error(warning);
    followCertificate(listening.server, process.env);
    for (const { origin } of settings.relay ?? []) console.log(`Relays to ${origin}`);
    return listening;
  } catch (error) {
    if (!(error instanceof Error)) throw error;
    // A failed listen carries its reason in `code`; a wrong setting has none, and its own message
    // is shown.
    const isTaken = 'code' in error && error.code === 'EADDRINUSE';
    console.error(
      isTaken ? 'The port is taken. Choose another one with the PORT variable.' : error.message,
    );
    process.exit(1);
  }
}
