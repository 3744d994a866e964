import { MODUL_TIP } from '../domain/storedKinds';
import { BaseDocument } from './document';
import { documentOptions } from './options';
import { SaleDocument } from './sale';
import type { DocumentContext, EvrakGirdisi } from './types';

/** Kinds whose lines have rules of their own. */
const classes: Partial<Record<MODUL_TIP, typeof BaseDocument>> = {
  [MODUL_TIP.SATIS]: SaleDocument,
  [MODUL_TIP.PLANLI_SATIS]: SaleDocument,
};

/** The document of a header, new or stored, as its kind and the user's rights have it. */
export function makeDocument(evrak: EvrakGirdisi, context?: DocumentContext): BaseDocument {
  const DocumentOfKind = classes[Number(evrak.modul_tip) as MODUL_TIP] ?? BaseDocument;
  return new DocumentOfKind(evrak, documentOptions(evrak), context);
}

/** The one document that is being made or changed. */
export let glb_document: BaseDocument | undefined;

export function setOpenDocument(document: BaseDocument | undefined): void {
  glb_document = document;
}
