/**
 * Types for a check that runs a probe command per package; an empty list means that each exited
 * with 0.
 */
export const PYTHON: string;
export function missingForBluetooth(): string[];
