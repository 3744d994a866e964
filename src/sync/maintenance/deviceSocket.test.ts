import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { createServer } from '../../../peers/server';
import { GLOBAL_EVENTS } from '../../domain/events';
import { glbPelmorUser, layOver } from '../../domain/user';
import { Socket } from './deviceSocket';

const runFunctionBody = vi.hoisted(() => vi.fn());
vi.mock('../../platform/scripts', () => ({ runFunctionBody }));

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

test('a link that is refused says so, and the demo user opens none', async () => {
  glbPelmorUser.deviceUuid = '';
  await Socket.init();
  layOver({ is_demo: true });
  await Socket.init();
  expect(states).toEqual([2]);
});
