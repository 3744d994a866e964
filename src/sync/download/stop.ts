/** Thrown to abort a download. */
export class Stop extends Error {
  constructor(
    /** For the user. Empty: cancelled or signed out, nothing is shown. */
    readonly text = '',
    readonly detail = '',
  ) {
    super(detail || text);
  }
}
