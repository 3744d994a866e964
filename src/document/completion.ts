import type { MODUL_TIP } from '../domain/storedKinds';
import type { BaseDocument } from './document';
import type { CheckResult } from './types';

/** `id`: the stored row, with which everything after the completion works. */
export type Completion =
  (CheckResult & { status: false }) | (CheckResult & { status: true; id: number });

/** Stores a document that has passed its own checks. `doc_index`: the stored row that it replaces. */
export type CompletionRoutine = (document: BaseDocument, doc_index?: number) => Promise<Completion>;

const routines = new Map<number, CompletionRoutine>();

export function registerCompletion(modul_tip: MODUL_TIP, routine: CompletionRoutine): void {
  routines.set(modul_tip, routine);
}

export function completionOf(modul_tip: number): CompletionRoutine {
  const routine = routines.get(modul_tip);
  if (!routine) throw new Error(`Documents of kind ${modul_tip} can't be completed yet`);
  return routine;
}
