/** The members that a form was given another value for since it was shown. */
export const changedMembers = <T extends object>(shown: T, typed: T): Set<string> =>
  new Set(Object.keys(typed).filter((key) => typed[key as keyof T] !== shown[key as keyof T]));
