import { OperationRegistry } from './registry.ts';

/** For tests: counts and reports nothing. */
export const quietRegistry = (): OperationRegistry =>
  new OperationRegistry({ track() {}, worthReporting: () => false, report() {} });
