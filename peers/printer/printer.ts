import { readEscPos } from './escPos';
import type { Paper } from './paper';

/** Dots of the print head: 48 and 80 letters a line. */
export const HEAD = { receipt: 576, wide: 960 } as const;

export function createPrinter(name: string, width: number = HEAD.receipt) {
  /** What it has printed, oldest first. */
  const papers: Paper[] = [];
  return {
    name,
    width,
    papers,
    async print(bytes: Buffer): Promise<Paper> {
      const paper = await readEscPos(bytes, width);
      papers.push(paper);
      return paper;
    },
  };
}
