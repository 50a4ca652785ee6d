import { errorCode } from '../files/writing/replace-file.ts';

/** Whether a process with this id exists; it may belong to another program by now. */
export function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return errorCode(error) === 'EPERM';
  }
}
