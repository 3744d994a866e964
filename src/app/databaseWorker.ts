import { serveDatabase } from '../platform/database/worker';

serveDatabase({});
