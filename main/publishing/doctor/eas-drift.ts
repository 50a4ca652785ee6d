import { jsonLike, parseObject } from '../../../common/formats/json-text.ts';
import { leavesOf, withValue } from '../guard/json-paths.ts';

/** The build settings of a project that belong to the platform and differ from the template's. */
export interface EasDrift {
  keys: string[];
  /** Tells this drift from any other. */
  signature: string;
  /** The project's file with the template's values. */
  restored: string;
}

const isManaged = (path: string) => /^build\.[^.]+\.env\.EAS_USE_CACHE$/.test(path);

export function easDrift(projectText: string, templateText: string): EasDrift | null {
  const [project, template] = [parseObject(projectText), parseObject(templateText)];
  if (!project || !template) return null;
  const own = leavesOf(project);
  const drifted = [...leavesOf(template)].filter(
    ([path, leaf]) => isManaged(path) && own.get(path)?.text !== leaf.text,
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
    restored: jsonLike(projectText, restored),
  };
}
