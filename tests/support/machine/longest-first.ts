import { basename } from 'node:path';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** These take minutes, mostly because they build whole products. */
const longest = [
  'go-live',
  'without-a-model',
  'agent-products',
  'publish-board',
  'scripted-runs',
  'new-product',
  'game-blueprints',
  'two-computers',
  'examples',
  'package',
].map((name) => `${name}.test.ts`);

/** A fresh checkout knows no durations and would go by size: short files that run long would end the run alone. */
export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const place = ({ moduleId }: TestSpecification) => {
      const found = longest.indexOf(basename(moduleId));
      return found < 0 ? longest.length : found;
    };
    return (await super.sort(files)).toSorted((one, other) => place(one) - place(other));
  }
}
