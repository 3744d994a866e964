/*
 * Takes in label documents as step 200, keeps those that fit the schema in memory, and shows them
 * in a section. Step and section share one array, which starts empty with every call of `labels`.
 */
import * as v from 'valibot';
import { sent, table } from '../../demo/pieces';
import type { Subject } from '../subject';

const LabelDocument = v.object({
  evrak_tarih: v.pipe(v.string(), v.regex(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/)),
  depo_no: v.pipe(v.string(), v.nonEmpty()),
  stok_listesi: v.pipe(
    v.array(
      v.object({
        stok_kodu: v.string(),
        barkod: v.string(),
        miktar: v.pipe(v.number(), v.minValue(1)),
        sira: v.number(),
      }),
    ),
    v.nonEmpty(),
  ),
});

/** Label queues that the office is asked to print. */
export function labels() {
  const all: v.InferOutput<typeof LabelDocument>[] = [];
  return {
    steps: {
      200: (contents) => {
        // Nothing gets into the array without passing this check, so the table can read the fields
        // as they are. An empty `stok_listesi` or a `miktar` below 1 is answered with 99.
        if (!v.is(LabelDocument, contents)) return { status: 99 };
        all.push(contents);
        return { status: 1 };
      },
    },
    section: () => ({
      title: 'Label documents',
      content: table(
        all,
        {
          Sent: (it) => it.evrak_tarih,
          Warehouse: (it) => it.depo_no,
          Items: (it) => sent(`${it.stok_listesi.length}`, it.stok_listesi),
        },
        'None received yet.',
      ),
    }),
  } satisfies Subject;
}
