/** A print that can't be made. Its message is for the user. */
export class PrintRefused extends Error {
  override name = 'PrintRefused';
}
