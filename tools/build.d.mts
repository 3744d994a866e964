/**
 * Returns early when the finished build's fingerprint matches; a failing tool ends the whole
 * process instead of throwing.
 */
export function build(mode?: 'production' | 'demo'): void;
