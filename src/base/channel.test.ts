/*
 * Runs one channel through a single scenario in which later steps build on the subscribers left by
 * earlier ones, so the order of the steps matters. The console is mocked while a subscriber throws
 * on purpose.
 */
import { expect, test, vi } from 'vitest';
import { makePubSubContext } from './channel';

test('a channel reaches everybody, whoever leaves, joins again or fails meanwhile', () => {
  const channel = makePubSubContext<number>();
  const heard: string[] = [];
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const rejoins = () => {
    heard.push('rejoins');
    channel.unsubscribe(rejoins);
    channel.subscribe(rejoins);
  };
  const leaves = () => {
    heard.push('leaves');
    channel.unsubscribe(leaves);
    throw new Error('expected by the test');
  };
  channel.subscribe(rejoins);
  channel.subscribe(leaves);
  const last = (payload: number) => void heard.push(`last ${payload}`);
  // The second subscription adds nothing, which is why 'last 7' is heard once.
  channel.subscribe(last);
  channel.subscribe(last);
  channel.publish(7);
  expect(heard).toEqual(['rejoins', 'leaves', 'last 7']);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();

  const page = new AbortController();
  const whileOpen = vi.fn();
  channel.subscribe(whileOpen, page.signal);
  channel.publish(8);
  page.abort();
  // The signal is already aborted, so this is ignored and 9 never arrives.
  channel.subscribe(whileOpen, page.signal);
  channel.publish(9);
  expect(whileOpen.mock.calls).toEqual([[8]]);

  heard.length = 0;
  channel.singleSubscribe(last);
  channel.publish(10);
  expect(heard).toEqual(['last 10']);
});
