import type { DeclarationKind } from '../../../../shared/records/publishing/publish-board.ts';
import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';

export const declarationText = ({ content }: ReleaseDraft, kind: DeclarationKind): string =>
  (kind === 'media' ? content.mediaDeclaration : content.permissionDeclarations?.[kind])?.trim() ?? '';

export function withDeclaration(draft: ReleaseDraft, kind: DeclarationKind, text: string): ReleaseDraft {
  const changed =
    kind === 'media'
      ? { mediaDeclaration: text }
      : { permissionDeclarations: { ...draft.content.permissionDeclarations, [kind]: text } };
  return { ...draft, content: { ...draft.content, ...changed } };
}

/** Where the texts about a kind stand in the catalogue. */
export const textFamilyOf = (kind: DeclarationKind) =>
  kind === 'media' ? 'pubb.media' : (`pubb.perm.${kind}` as const);
