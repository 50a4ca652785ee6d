import { join } from 'node:path';
import type { DeclarationDraft, DeclarationKind } from '../../../shared/records/publishing/publish-board.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import type { PromptParams } from '../../models/markers.ts';
import type { Model } from '../../models/model.ts';
import { PublishError } from '../errors.ts';
import { askForDraft, withoutFence } from './ask-for-draft.ts';
import { codeExcerpts, quotedFile, quotedLine, sourcePaths } from './code-excerpts.ts';
import { redacted } from './redacted.ts';

const declarationSignals: Record<DeclarationKind, RegExp> = {
  media:
    /MediaLibrary|expo-media-library|getAssets|CameraRoll|ImagePicker|gallery|album|photo|video|相册|图库/i,
  backgroundLocation:
    /expo-location|Location\.|TaskManager|geofenc|background|getCurrentPosition|watchPosition|startLocationUpdates|geolocat|位置|定位|轨迹/i,
  contacts: /contacts|通讯录|联系人/i,
  smsCallLog: /sms|CallLog|call_log|telephony|短信|通话/i,
};

export const asDeclarationKind = (kind: DeclarationKind | undefined): DeclarationKind =>
  kind && Object.hasOwn(declarationSignals, kind) ? kind : 'media';

/** The places in an app's code that have to do with a permission, each with the lines around it. */
export async function declarationContext(
  dir: string,
  appRoot: string,
  kind: DeclarationKind,
): Promise<string> {
  const root = join(dir, appRoot);
  const paths = await sourcePaths(root, /\.(tsx?|jsx?|mjs|kt|java|dart)$/);
  const excerpts = await codeExcerpts(root, paths, 20_000, (lines) => {
    const hits = lines.flatMap((line, at) => (declarationSignals[kind].test(line) ? [at] : []));
    const around = (at: number) =>
      lines
        .slice(Math.max(0, at - 1), at + 2)
        .map(quotedLine)
        .join('\n');
    return hits.slice(0, 10).map(around).join('\n…\n');
  });
  return redacted(`README:\n${await quotedFile(dir, 'README.md', 2500)}\n\n${excerpts}`);
}

/** Why an app needs a restricted permission, for Google Play; or the verdict that it doesn't. */
export async function draftDeclaration(
  model: Model,
  { appName, context, kind }: { appName: string; context: string; kind: DeclarationKind },
): Promise<DeclarationDraft> {
  const task: PromptParams =
    kind === 'media' ? { kind: 'media-decl', appName } : { kind: 'perm-decl', perm: kind, appName };
  for (let attempt = 0; attempt < 2; attempt++) {
    const answer = await askForDraft(model, task, {
      prompt: context,
      maxTokens: 4000,
      seconds: 120,
      thinking: true,
    });
    const text = withoutFence(answer).replace(/^"|"$/g, '').trim();
    if (/^NOT_CORE\b/.test(text)) return { text: '', notCore: true };
    if (text.length >= 40) return { text: cutText(text, 2000), notCore: false };
  }
  throw new PublishError('pubb.media.empty');
}
