import { parseObject } from '../../../common/formats/json-text.ts';
import { type Leaf, leavesOf, textReplacing, withValue } from '../guard/json-paths.ts';

/** The build settings of a project that belong to the platform and differ from the template's. */
export interface EasDrift {
  keys: string[];
  /** Tells this drift from any other. */
  signature: string;
  /** The project's file with the template's values. */
  restored: string;
}

const isManaged = ({ keys, text }: Leaf) =>
  // Two underscores mark a placeholder, which every project fills differently.
  /^build\.[^.]+\.env\.EAS_USE_CACHE$/.test(keys.join('.')) && !text.includes('__');

export function easDrift(projectText: string, templateText: string): EasDrift | null {
  const [project, template] = [parseObject(projectText), parseObject(templateText)];
  if (!project || !template) return null;
  const own = leavesOf(project);
  const drifted = [...leavesOf(template)].filter(
    ([path, leaf]) => isManaged(leaf) && own.get(path)?.text !== leaf.text,
  );
  if (drifted.length === 0) return null;
  const keys = drifted.map(([path]) => path);
  const restored = drifted.reduce(
    (document, [, leaf]) => withValue(document, leaf.keys, leaf.value),
    project,
  );
  return {
    keys,
    signature: keys
      .toSorted()
      .map((path) => `${path}=${own.get(path)?.text ?? ''}`)
      .join('|'),
    restored: textReplacing(projectText, restored),
  };
}
