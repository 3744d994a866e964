import { once } from 'node:events';
import { createServer, type Socket } from 'node:net';
import { portOf } from '../http';

const digits = (kg: number, width: number, fill = ' ') =>
  Math.abs(kg).toFixed(3).padStart(width, fill);
const sign = (kg: number, plus = ' ') => (kg < 0 ? '-' : plus);

/** The line that each model sends for a weight. */
export const FRAMES = {
  CAS_ER_JR: (kg: number) => `\x01\x02S${sign(kg)}${digits(kg, 6)}kgb\x03\x04`,
  CAS_SW_II: (kg: number) => `\x02${sign(kg)}${digits(kg, 7)}kg\r\n`,
  DENSI_PSW: (kg: number) => `ST,GS,${sign(kg, '+')}${digits(kg, 7, '0')},T=000.000,kg\r\n`,
  BERTER_80X90: (kg: number) => `G${sign(kg, '+')}${digits(kg, 8).replace('.', ',')}kg\r\n`,
  CI_200A: (kg: number) => `ST,GS,\x01\xc0,${sign(kg)}${digits(kg, 7)} kg\r\n`,
  SERBEST: (kg: number) => `NET ${sign(kg)}${digits(kg, 7)} kg\r\n`,
};

/** Frames as a poor line delivers them: noise between them, and cut wherever `size` bytes end. */
export function overTheLine(frames: readonly string[], size: number): Buffer[] {
  const bytes = Buffer.from(frames.map((frame) => `\xff\x00#\r\n${frame}`).join(''), 'latin1');
  return Array.from({ length: Math.ceil(bytes.length / size) }, (_, n) =>
    bytes.subarray(n * size, (n + 1) * size),
  );
}

/** A scale at the end of a serial line, which is a TCP connection here. It sends its weight without end. */
export async function startScale(name: string, model: keyof typeof FRAMES) {
  let load = 0;
  const lines = new Set<Socket>();
  const server = createServer((line) => {
    const waiting: Buffer[] = [];
    const timer = setInterval(() => {
      if (waiting.length === 0) waiting.push(...overTheLine([load, load].map(FRAMES[model]), 17));
      line.write(waiting.shift() ?? '');
    }, 20);
    lines.add(line.resume());
    line.on('error', () => line.destroy());
    line.on('close', () => {
      clearInterval(timer);
      lines.delete(line);
    });
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const hangUp = () => {
    for (const line of lines) line.resetAndDestroy();
  };
  return {
    name,
    port: portOf(server),
    /** What lies on it from now on, in kilograms. */
    put(kg: number) {
      load = kg;
    },
    hangUp,
    switchOff() {
      hangUp();
      server.close();
    },
  };
}
