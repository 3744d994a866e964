/*
 * Checks the order in which queued requests end around a job with three pauses, by logging each
 * event to one shared list.
 */
import { expect, test } from 'vitest';
import type { Jobs, Steps } from '.';
import { openMemoryDatabase } from './memory';

const events: string[] = [];
// In place of the one of this name, which pauses too.
const jobs: Jobs = {
  *dropRetired(): Steps {
    for (const step of ['one', 'two', 'three']) {
      events.push(step);
      yield;
    }
  },
};

test('while a job pauses, reads are answered that follow each other, and pass only what is written aside', async () => {
  const db = await openMemoryDatabase(jobs);
  await db.run('CREATE TABLE storage (key)');
  const note = (event: string) => () => void events.push(event);
  const insert = { sql: 'INSERT INTO storage VALUES (1)' };

  const ended = [
    db.job('dropRetired').then(note('job')),
    db.writeAside([insert]).then(note('aside')),
    db.rows('SELECT 1').then(async () => {
      events.push('read');
      await db.rows('SELECT 2');
      events.push('next read');
      // This write isn't aside, so it waits for the job, and the read queued behind it may not
      // overtake it.
      ended.push(db.batch([insert]).then(note('write')));
      ended.push(db.rows('SELECT 3').then(note('read after it')));
    }),
  ];
  // The loop also reaches the two promises pushed while it waits for the third; `Promise.all`
  // would take only the first three.
  for (const end of ended) await end;

  expect(events).toEqual([
    'one',
    'read',
    'next read',
    'two',
    'three',
    'job',
    'aside',
    'write',
    'read after it',
  ]);
});
