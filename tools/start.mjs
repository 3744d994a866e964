// Installs, builds and serves the terminal together with its demo back office, or without it.
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { root } from './install.mjs';

const isDemo = !process.argv.includes('--no-demo');
const entry = join(root, 'dist/server', isDemo ? 'demo.js' : 'main.js');

/**
 * What has started this, and whatever ends with it. npm may be killed without telling anybody, and the shell
 * that it starts a program in stays.
 */
function findStarters() {
  const { ppid, env } = process;
  try {
    const [, name, above] = readFileSync(`/proc/${ppid}/stat`, 'utf8').match(/\((.*)\) \S (\d+)/);
    return env.npm_lifecycle_event && /sh$/.test(name) ? [ppid, Number(above)] : [ppid];
  } catch {
    return [ppid];
  }
}

const starters = findStarters();

function endWithStarters() {
  try {
    if (process.ppid !== starters[0]) process.exit();
    for (const pid of starters) process.kill(pid, 0);
  } catch (error) {
    // Another user's is there all the same.
    if (error.code === 'ESRCH') process.exit();
  }
}

// Before anything is built: whoever holds the port may be serving this very folder.
const { PORT } = process.env;
try {
  const probe = createServer().listen(Number(PORT || 8080));
  await once(probe, 'listening');
  await new Promise((resolve) => probe.close(resolve));
} catch (error) {
  const sentences = {
    EADDRINUSE: 'The port is taken. Choose another one with the PORT variable.',
    ERR_SOCKET_BAD_PORT: `PORT: "${PORT}" is not a number from 0 to 65535.`,
  };
  console.error(sentences[error.code] ?? error.message);
  process.exit(1);
}

const build = [join(root, 'tools/build.mjs'), ...(isDemo ? ['--demo'] : [])];
const { status } = spawnSync(process.execPath, build, { stdio: 'inherit' });
if (status !== 0) {
  if (isDemo || !existsSync(entry)) process.exit(status ?? 1);
  console.error('The build failed. The last finished one is served.');
}

endWithStarters();
setInterval(endWithStarters, 1000).unref();
await import(pathToFileURL(entry).href);
