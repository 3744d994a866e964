import { generateKeyPairSync } from 'node:crypto';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { signed } from '../../../peers/deviceManagement/signed';
import { createServer } from '../../../peers/server';
import { GLOBAL_EVENTS } from '../../domain/events';
import { glbPelmorUser, layOver } from '../../domain/user';
import { Socket } from './deviceSocket';

const runFunctionBody = vi.hoisted(() => vi.fn());
vi.mock('../../platform/scripts', () => ({ runFunctionBody }));

const company = vi.hoisted(() => ({ SCRIPT_KEY: '' }));
vi.mock('../../base/settings', async (original) =>
  Object.defineProperty({ ...(await original<object>()) }, 'SCRIPT_KEY', {
    get: () => company.SCRIPT_KEY,
  }),
);

/** Whether links count as encrypted all the way. */
let secure = false;
vi.mock('../../platform/network/socket', async (original) => {
  const { openSocket } = await original<typeof import('../../platform/network/socket')>();
  const open: typeof openSocket = async (...args) => ({ ...(await openSocket(...args)), secure });
  return { openSocket: open };
});

const { server, port, deviceManagement } = await createServer({
  root: import.meta.dirname,
  port: 0,
});
afterAll(() => void server.close());
vi.stubGlobal('navigator', { onLine: true });
vi.stubGlobal('WebSocket', WebSocket);

let states: number[] = [];
GLOBAL_EVENTS.onSocketMessage.subscribe(({ statusCode }) => states.push(statusCode));

beforeEach(() => {
  secure = false;
  states = [];
  vi.stubEnv('VITE_DEVICE_SERVICE', `127.0.0.1:${port}`);
  layOver({ kullanici_adi: 'ayşe & co', yerel_sunucu_adresi: 'firma', is_demo: 0 });
  glbPelmorUser.deviceUuid = 'D-1';
});

test('over ws:// a script is neither run nor answered; a replaced link tells nothing', async () => {
  await Socket.init();
  await Socket.init();
  deviceManagement.exec('return Promise.resolve(1)');
  // The close arrives behind the script.
  deviceManagement.hangUp();
  await expect.poll(() => states).toEqual([0, 0, 2]);
  expect(runFunctionBody).not.toHaveBeenCalled();
  expect(deviceManagement.answers).toEqual([]);
});

test('over an encrypted link only scripts run that the company’s key has signed', async () => {
  secure = true;
  const [own, other] = [1, 2].map(() =>
    generateKeyPairSync('ec', {
      namedCurve: 'P-256',
      privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
      publicKeyEncoding: { type: 'spki', format: 'der' },
    }),
  );
  if (!own || !other) throw new Error();
  const script = 'return Promise.resolve(1)';
  const right = signed(script, own.privateKey);
  runFunctionBody.mockImplementation(async () => ({ returned: Promise.resolve(1) }));
  await Socket.init();
  deviceManagement.exec(right);
  await expect.poll(() => deviceManagement.answers).toHaveLength(1);
  expect(runFunctionBody).not.toHaveBeenCalled();

  company.SCRIPT_KEY = own.publicKey.toString('base64');
  for (const sent of [script, `${right};`, signed(script, other.privateKey), right]) {
    deviceManagement.exec(sent);
  }
  await expect.poll(() => deviceManagement.answers).toHaveLength(5);
  expect(runFunctionBody.mock.calls).toEqual([[script]]);
  expect(deviceManagement.answers.filter(({ status }) => status)).toMatchObject([{ result: 1 }]);
});

test('a link that is refused says so, and the demo user opens none', async () => {
  glbPelmorUser.deviceUuid = '';
  await Socket.init();
  layOver({ is_demo: true });
  await Socket.init();
  expect(states).toEqual([2]);
});
