import { documentSenders } from './documentUpload';
import type { UploadSenders } from './uploadSteps';

/** The senders of all subjects. A step without a sender does not run. */
export const uploadSenders: UploadSenders = { ...documentSenders };
