/*
 * Prepares one signed-in browser profile in a temporary folder and hands its path to the tests
 * through Vitest's provided context. The returned function deletes the folder again when the run
 * ends.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';
import { LIGHT, openTerminal, signInAsDemo } from './terminal';

declare module 'vitest' {
  interface ProvidedContext {
    signedInProfile: string;
  }
}

/** Signs in and downloads once in a run, through the screens of the build that is tested. */
export default async function setUp(project: TestProject): Promise<() => void> {
  const profile = mkdtempSync(join(tmpdir(), 'signed-in-'));
  const terminal = await openTerminal({ profile, args: LIGHT });
  try {
    await signInAsDemo(terminal);
    await terminal.page.evaluate(() => navigator.serviceWorker.ready);
    if (terminal.errors.length > 0) throw new Error(terminal.errors.join('\n'));
  } finally {
    await terminal.close();
  }
  // Comes after the close, so the path is handed out only when the terminal has been told to let
  // go.
  project.provide('signedInProfile', profile);
  return () => rmSync(profile, { recursive: true, force: true });
}
