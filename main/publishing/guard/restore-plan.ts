import { parseObject } from '../../../common/formats/json-text.ts';
import { asObject, fieldOf } from '../../../shared/as-object.ts';
import type { GuardViolation } from '../../../shared/records/publishing/publish-board.ts';
import type { ConfigSnapshot } from './config-snapshot.ts';
import { abilitiesOf, easViolations, pluginName, standingViolations } from './config-violations.ts';
import { leavesOf, textReplacing, withValue } from './json-paths.ts';

type Text = string | null;

/** The files with what the turn removed put back, and all else as it is now. */
export function restorePlan(
  baseline: ConfigSnapshot,
  end: ConfigSnapshot,
  current: ConfigSnapshot,
): ConfigSnapshot {
  const standing = standingViolations(baseline, end, current);
  const lost = (kind: GuardViolation['kind']) =>
    standing.filter((one) => one.kind === kind).map(({ name }) => name);
  return {
    pkg: restoredPackage(baseline.pkg, current.pkg, lost('dep')),
    app: restoredApp(baseline.app, current.app, lost),
    eas: restoredBuildSettings(baseline.eas, end.eas, current.eas),
  };
}

function restoredPackage(baselineText: Text, currentText: Text, names: string[]): Text {
  const baseline = parseObject(baselineText);
  let document = parseObject(currentText);
  if (!baseline || !document || names.length === 0) return currentText;
  for (const name of names) {
    document = withValue(document, ['dependencies', name], fieldOf(baseline.dependencies, name));
    if (fieldOf(baseline.devDependencies, name) === undefined)
      document = withValue(document, ['devDependencies', name], undefined);
  }
  const sorted = Object.entries(asObject(document.dependencies) ?? {}).sort(([a], [b]) => (a < b ? -1 : 1));
  return textReplacing(currentText, { ...document, dependencies: Object.fromEntries(sorted) });
}

function restoredApp(
  baselineText: Text,
  currentText: Text,
  lost: (kind: GuardViolation['kind']) => string[],
): Text {
  const [baseline, current] = [parseObject(baselineText), parseObject(currentText)];
  if (!baseline || !current) return currentText;
  const had = abilitiesOf(baseline);
  const plugins = had.plugins.filter((entry) => lost('plugin').some((name) => name === pluginName(entry)));
  let document = current;
  if (plugins.length > 0)
    document = withValue(document, ['expo', 'plugins'], [...abilitiesOf(current).plugins, ...plugins]);
  if (lost('appleSignIn').length > 0)
    document = withValue(document, ['expo', 'ios', 'usesAppleSignIn'], true);
  for (const name of lost('entitlement'))
    document = withValue(document, ['expo', 'ios', 'entitlements', name], had.entitlements[name]);
  return document === current ? currentText : textReplacing(currentText, document);
}

/** The whole old file, unless the person has edited it since the turn. */
function restoredBuildSettings(baselineText: Text, endText: Text, currentText: Text): Text {
  const [baseline, end, current] = [
    parseObject(baselineText),
    parseObject(endText),
    parseObject(currentText),
  ];
  const names = easViolations(baselineText, endText).map(({ name }) => name);
  if (!baseline || names.length === 0) return currentText;
  if (currentText === endText || !end || !current) return baselineText;
  const [before, now] = [leavesOf(baseline), leavesOf(current)];
  const differing = names.filter((name) => before.get(name)?.text !== now.get(name)?.text);
  let document = current;
  for (const name of differing) {
    const leaf = before.get(name);
    document = withValue(document, (leaf ?? now.get(name))?.keys ?? [], leaf?.value);
  }
  return document === current ? currentText : textReplacing(currentText, document);
}
