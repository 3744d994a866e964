let muted: AbortSignal | undefined;

/** Until the signal is aborted, no page gets what a scanner types. */
export function muteTypedScans(signal: AbortSignal): void {
  muted = signal;
}

export const areScansMuted = (): boolean => muted?.aborted === false;
