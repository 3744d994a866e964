/** A value that the next page takes, once. */
export function handover<Value>() {
  let held: Value | undefined;
  return {
    give(value: Value): void {
      held = value;
    },
    /** For what has to keep it up to date until then. */
    held: () => held,
    take(): Value | undefined {
      const value = held;
      held = undefined;
      return value;
    },
  };
}
