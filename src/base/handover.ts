/** A value that the next page takes, once. */
export function handover<Value>() {
  let held: Value | undefined;
  return {
    give(value: Value): void {
      held = value;
    },
    take(): Value | undefined {
      const value = held;
      held = undefined;
      return value;
    },
  };
}
