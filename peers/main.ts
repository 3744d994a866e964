/*
 * Static imports are evaluated first, so `node.mjs` has run before `./start` loads.
 */
import '../tools/node.mjs';

void import('./start');
