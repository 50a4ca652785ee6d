// Loaded into a site's server, which must not outlive a cloud that was killed.
import { isRunning } from '../../../common/processes/is-running.ts';

const parent = process.ppid;
setInterval(() => (process.ppid === parent && isRunning(parent)) || process.exit(1), 1_000).unref();
