import type { DeclarationKind } from '../../../../shared/records/publishing/publish-board.ts';
import { isExpoConfigFile } from '../../../projects/stack/names/expo-config.ts';
import { mediaPermissions } from '../../app-config/permission-names.ts';
import type { CheckContext } from '../check-context.ts';
import { type CheckSpec, failsIf } from '../check-item.ts';
import type { CheckKey } from '../check-messages.ts';
import { firstUse, placeOf } from '../code/search-code.ts';
import type { AndroidFacts } from './facts.ts';
import {
  backgroundLocationPermissions,
  backgroundLocationUse,
  galleryUse,
  otherSensitivePermissions,
  type PermissionGroup,
} from './permission-groups.ts';

/** What to do about permissions: drop them where the code doesn't need them, else explain them to Google. */
interface Advice {
  how: CheckKey;
  fix: CheckSpec['fix'] & { keys: string[] };
}

function removal(
  { permissionFile }: AndroidFacts,
  texts: 'permGroup' | 'mediaPermissions',
  keys: string[],
): Advice {
  const action = permissionFile === 'app.json' ? 'blockPermissions' : undefined;
  return {
    how: `android.${texts}.how${isExpoConfigFile(permissionFile) ? 'Expo' : 'Native'}`,
    fix: { files: [permissionFile], aiFixable: true, keys, action },
  };
}

const declaration = (how: CheckKey, kind: DeclarationKind, keys: string[]): Advice => ({
  how,
  fix: { files: [], aiFixable: false, action: 'permissionDeclaration', kind, keys },
});

/** Makes the findings of one check. */
const findingsOf =
  ({ tr }: CheckContext, id: string, requested: string[]) =>
  (reason: string, vars: CheckSpec['vars'], advice?: Advice): CheckSpec => ({
    id,
    severity: 'warn',
    status: failsIf(advice),
    reason,
    vars: {
      ...vars,
      perms: requested.join(', '),
      how: advice && tr(advice.how, { perms: advice.fix.keys.join(', ') }),
    },
    fix: advice?.fix,
  });

const requestedOf = ({ permissions }: AndroidFacts, names: readonly string[]) =>
  permissions.filter((name) => names.includes(name));

export function sensitivePermissionsRule(facts: AndroidFacts): CheckSpec {
  const requested = requestedOf(facts, otherSensitivePermissions);
  return {
    id: 'android.sensitivePermissions',
    severity: 'warn',
    status: failsIf(requested.length),
    vars: { perms: requested.join(', ') },
    fix: { files: [facts.permissionFile], aiFixable: true },
  };
}

export async function mediaPermissionsCheck(context: CheckContext, facts: AndroidFacts): Promise<CheckSpec> {
  const requested = requestedOf(facts, mediaPermissions);
  const finding = findingsOf(context, 'android.mediaPermissions', requested);
  if (requested.length === 0) return finding('pass', {});
  const use = await firstUse(context, galleryUse);
  if (!use) {
    const from = facts.mediaFrom.join(', ') || facts.permissionFile;
    return finding('picker', { from }, removal(facts, 'mediaPermissions', requested));
  }
  const advice = declaration('android.mediaPermissions.howGallery', 'media', requested);
  return finding('gallery', { where: placeOf(use) }, advice);
}

/** Says nothing of a group that the app doesn't ask for. */
export async function permissionGroupCheck(
  context: CheckContext,
  facts: AndroidFacts,
  { kind, permissions, use: usePattern }: PermissionGroup,
): Promise<CheckSpec | undefined> {
  const requested = requestedOf(facts, permissions);
  if (requested.length === 0) return undefined;
  const finding = findingsOf(context, `android.${kind}Permissions`, requested);
  const use = await firstUse(context, usePattern);
  if (!use) return finding('unused', {}, removal(facts, 'permGroup', requested));
  const where = placeOf(use);
  if (kind !== 'location') {
    return finding('used', { where }, declaration(`android.${kind}Permissions.howDecl`, kind, requested));
  }

  const background = requestedOf(facts, backgroundLocationPermissions);
  if (background.length === 0) return finding('foreground', { where });
  const backgroundUse = await firstUse(context, backgroundLocationUse);
  if (!backgroundUse) {
    return finding('bgUnused', { where, bg: background.join(', ') }, removal(facts, 'permGroup', background));
  }
  const advice = declaration('android.locationPermissions.howBackground', 'backgroundLocation', background);
  return finding('background', { where: placeOf(backgroundUse) }, advice);
}
