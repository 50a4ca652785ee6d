import { pngFacts } from '../../../../shared/png-facts.ts';
import { exists, readBytes } from '../app-files.ts';
import type { CheckContext } from '../check-context.ts';
import { type CheckSpec, failsIf, unknownValue } from '../check-item.ts';
import type { IosFacts } from './ios-facts.ts';

export async function storeIconCheck(
  context: CheckContext,
  { icon, iconFiles }: IosFacts,
): Promise<CheckSpec> {
  const check = { id: 'ios.icon1024', severity: 'block' } as const;
  // A layered icon is a folder, from which the build draws every size.
  const isLayered = icon?.endsWith('.icon') && (await exists(context, `${icon}/icon.json`));
  if (isLayered) return { ...check, status: 'pass' };
  const bytes = icon && (await readBytes(context, icon, 26));
  const png = bytes ? pngFacts(bytes) : null;
  const size = png ? `${png.w}×${png.h}` : unknownValue;
  const reason = !png ? 'missing' : size !== '1024×1024' ? 'size' : png.hasAlpha ? 'alpha' : undefined;
  return {
    ...check,
    status: failsIf(reason),
    reason,
    vars: { size },
    fix: { files: iconFiles, aiFixable: png !== null },
  };
}
