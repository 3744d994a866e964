/*
 * Runs the periodic jobs on a fake clock and counts what they ask for. Each test starts with a
 * signed-in user and freshly started jobs, moves the clock on by minutes and changes `replies` or
 * the user's settings in between. Downloads and server requests are mocks, while the timers' own
 * rules run for real.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setlocalstorage } from '../base/storage';
import { layOver } from '../domain/user';
import { appVersion } from '../platform/device';
import { downloadData, onDownloadState } from './download/download';
import { onTerminalMessages, startJobs, terminal_mesaj_okundu_isaretle } from './jobs';
import { postToBackOffice } from './request';
import { announcedVersion } from './version';

vi.mock('../platform/offline', () => ({ fetchNewVersion: async () => false }));
vi.mock(import('./request'), async (original) => ({
  ...(await original()),
  postToBackOffice: vi.fn(),
}));
vi.mock(import('./download/download'), async (original) => ({
  ...(await original()),
  downloadData: vi.fn(),
}));

const MESSAGES = 'pelmor_terminal_mesajlari_getir';
const VERSION = 'check_app_version';

/** By method; one that is not here can't be reached. */
let replies: Record<string, unknown>;
const calls = (method: string) =>
  vi.mocked(postToBackOffice).mock.calls.filter(([called]) => called === method).length;
/**
 * The async variant also lets promises settle between timers, so a job's awaited reply is handled
 * before the next one falls due.
 */
const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000);

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  replies = {};
  vi.mocked(postToBackOffice).mockImplementation(
    async (method) => replies[method] ?? Promise.reject(new Error('unreachable')),
  );
  // Has to precede `startJobs`, which reads the period at once.
  layOver({
    kullanici_adi: 'ayşe',
    parola: 'x',
    yerel_sunucu_adresi: 'firma',
    online_veri_indir_suresi: 5,
  });
  startJobs();
});
afterEach(() => void vi.useRealTimers());

test('the periodic download follows the period that the last download brought', async () => {
  const downloadBrings = (online_veri_indir_suresi: number) => {
    layOver({ online_veri_indir_suresi });
    onDownloadState.publish({ running: false, starter: 'user', text: '' });
  };
  await minutes(9);
  expect(downloadData).toHaveBeenCalledTimes(1);
  // Restarts the timer at minute 9 with ten minutes, so the next download is due at minute 19, not
  // 10.
  downloadBrings(10);
  await minutes(9);
  expect(downloadData).toHaveBeenCalledTimes(1);
  await minutes(1);
  expect(downloadData).toHaveBeenCalledTimes(2);
  downloadBrings(0);
  await minutes(60);
  expect(downloadData).toHaveBeenCalledTimes(2);
});

test('no messages are fetched while one is unconfirmed', async () => {
  const shown = vi.fn();
  onTerminalMessages.subscribe(shown);
  await minutes(5);
  // The fetch at minute 5 failed and polling went on; this reply meets the second one, at minute
  // 10.
  replies[MESSAGES] = { status: true, data: [1, 2].map((id) => [0, id, 'Merhaba']) };
  await minutes(5);
  expect(shown.mock.calls).toMatchObject([[[{ id: 1 }, { id: 2 }]]]);

  replies = {};
  // Message 2 is still waiting, so the timer stays stopped and the count remains 2.
  terminal_mesaj_okundu_isaretle(1);
  await minutes(60);
  expect(calls(MESSAGES)).toBe(2);
  terminal_mesaj_okundu_isaretle(2);
  await minutes(5);
  expect(calls(MESSAGES)).toBe(3);
});

test('a newer version is asked for until it is announced, and again once it is installed', async () => {
  await minutes(10);
  replies[VERSION] = { status: true, data: { is_newer_version: true, current_version: '99.0.0' } };
  await minutes(60);
  expect([announcedVersion(), calls(VERSION)]).toEqual(['99.0.0', 2]);

  replies = {};
  // Stands for the installation: once the announced version equals the running one, nothing is
  // announced and the check asks again.
  setlocalstorage('new_version_alert', appVersion);
  await minutes(10);
  expect([announcedVersion(), calls(VERSION)]).toEqual(['', 3]);
});

test('after a sign-out no job does anything', async () => {
  // The timers keep running; each job checks the sign-in when it falls due.
  layOver({ kullanici_adi: '', parola: '' });
  await minutes(60);
  expect(postToBackOffice).not.toHaveBeenCalled();
  expect(downloadData).not.toHaveBeenCalled();
});
