import type { MediaMap } from '../../media/load-media.ts';
import { setPart } from '../../package/change-part.ts';
import { type PackageParts, partText, readPackage } from '../../package/read-package.ts';
import { markdownToDocx } from '../markdown-to-docx.ts';
import { documentPart, endOfContent, insertAt } from '../word-package.ts';
import { mergePictures } from './merge-pictures.ts';
import { mergeStyles } from './merge-styles.ts';

const rootTag = /<w:document\b[^>]*/;

/** Writes the Markdown as a small document of its own and moves its content to the end of `parts`. */
export async function appendMarkdown(parts: PackageParts, markdown: string, media?: MediaMap): Promise<void> {
  const fragment = await readPackage(await markdownToDocx(markdown, '', { portable: true, media }), 'docx');
  const written = partText(fragment, documentPart);
  const content = written.slice(written.indexOf('<w:body>') + '<w:body>'.length, endOfContent(written));
  const body = mergeStyles(parts, fragment, mergePictures(parts, fragment, content));
  const document = partText(parts, documentPart)
    .replace('<w:body/>', '<w:body></w:body>')
    .replace(rootTag, (tag) => tag + missingPrefixes(tag, written, body));
  setPart(parts, documentPart, insertAt(document, endOfContent(document), body));
}

/** The fragment's declarations of the prefixes that `body` uses and the document's root tag doesn't know. */
function missingPrefixes(tag: string, fragmentXml: string, body: string): string {
  const declarations = rootTag.exec(fragmentXml)?.[0].matchAll(/\s(xmlns:(\w+))="[^"]*"/g) ?? [];
  return [...declarations]
    .filter(([, name, prefix]) => new RegExp(`[<\\s]${prefix}:`).test(body) && !tag.includes(`${name}=`))
    .map(([declaration]) => declaration)
    .join('');
}
