import { openProgress, type Progress, type ProgressDialog } from '../../ui/progress';

/** Returns a function that opens the dialog with the first progress and closes it with undefined. */
export function progressDialog(): (progress: Progress | undefined) => void {
  let dialog: ProgressDialog | undefined;
  return (progress) => {
    if (progress) {
      dialog ??= openProgress();
      dialog.show(progress);
    } else {
      dialog?.close();
      dialog = undefined;
    }
  };
}
