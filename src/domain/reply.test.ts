/*
 * Sends reply envelopes through unwrapping and schema reading, and checks whether the user counts
 * as refused and which data comes out.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { asNumber, asText, json } from '../base/schemas';
import { payloadOf, readReply } from './reply';

const Rows = v.object({ data: json(v.array(v.object({ kod: asText, miktar: asNumber }))) });

// Rows without a third member expect undefined data, as with {"data":{}}, which is no list and
// fails the schema.
test.each<[envelope: unknown, userRefused: boolean, data?: unknown]>([
  [
    { d: '{"status":"1","data":"[{\\"kod\\":7,\\"miktar\\":\\"2.5\\"}]"}' },
    false,
    [{ kod: '7', miktar: 2.5 }],
  ],
  [{ d: { status: 1, data: [{ kod: null }] } }, false, [{ kod: '', miktar: 0 }]],
  [{ d: '{"status":1,"data":{}}' }, false],
  [{ d: '{"status":0}' }, true],
  [{ d: { status: '0' } }, true],
  // None of these may sign the user out.
  [{ d: '{"status":null}' }, false],
  [{ d: '{"status":""}' }, false],
  [{ d: '{"status":false}' }, false],
  [{ d: '<html>' }, false],
  [null, false],
])('reads %j', (envelope, userRefused, data) => {
  const reply = readReply(payloadOf(envelope), Rows);
  // Number turns null, '' and false into 0, the status that refuses the user, so only a numeric
  // status may be converted.
  expect([reply.userRefused, reply.body?.data]).toEqual([userRefused, data]);
});
