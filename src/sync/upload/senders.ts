import { documentSenders } from './documentUpload';
import { queueSenders } from './queueUpload';
import type { UploadSenders } from './uploadSteps';

/** The senders of all subjects. A step without a sender does not run. */
export const uploadSenders: UploadSenders = { ...queueSenders, ...documentSenders };
