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
  const last = (_: undefined, payload: number) => void heard.push(`last ${payload}`);
  channel.subscribe(last);
  channel.subscribe(last);
  channel.publish(undefined, 7);
  expect(heard).toEqual(['rejoins', 'leaves', 'last 7']);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();

  channel.singleSubscribe(last);
  channel.publish(undefined, 8);
  expect(heard.slice(3)).toEqual(['last 8']);
});
