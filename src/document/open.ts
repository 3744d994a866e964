import type { BaseDocument } from './document';

/** The one document with lines that is being made or changed. */
export let glb_document: BaseDocument | undefined;

export function setOpenDocument(document: BaseDocument | undefined): void {
  glb_document = document;
}
