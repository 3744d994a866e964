import type { Engine, Jobs } from '../../platform/database';
import type { Bytes } from '../../platform/publicFiles';

export interface Snapshot {
  master: Blob;
  documents: Blob;
}

export const backupJobs = {
  /** One job, so that no transaction can come between the two files. */
  takeSnapshot: (engine: Engine): Snapshot => ({
    master: engine.copyOf('master'),
    documents: engine.copyOf('documents'),
  }),
  compactFiles(engine: Engine): void {
    // Master data need the room again at the next download.
    for (const file of ['main', 'documents']) engine.compact(file);
  },
  attachCopy: (engine: Engine, { name, bytes }: { name: string; bytes: Bytes }): boolean =>
    engine.attachCopy(name, bytes),
} satisfies Jobs;
