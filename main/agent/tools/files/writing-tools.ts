import { isUtf8 } from 'node:buffer';
import { readFile, stat } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { tool } from 'ai';
import { z } from 'zod';
import { realPathOf } from '../../../../common/files/path-inside.ts';
import { replaceFile } from '../../../../common/files/writing/replace-file.ts';
import { parseTaskList, tasksFile } from '../../../../shared/records/task-list.ts';
import { toolMarker } from '../../../models/markers.ts';
import { messageOf } from '../../../operations/errors.ts';
import { SecretMask } from '../../secrets/secret-mask.ts';
import type { ToolsetOptions } from '../options.ts';
import { assertWritable, resolveInProject } from '../sandbox.ts';
import { applyEdits } from './apply-edits.ts';
import { lineCountNote } from './line-count-note.ts';

export interface WritingOptions extends Pick<ToolsetOptions, 'afterWrite' | 'git'> {
  projectDir: string;
  /** Every text that the agent has read or written as a whole in this turn. */
  known: Set<string>;
}

/** A file as it is now, and what its tool answers. */
interface Written {
  /** Within the project, with `/`. */
  path: string;
  text: string;
  answer: string;
}

const fileSchema = z.object({ path: z.string(), content: z.string() });
const editSchema = z.object({ old_text: z.string(), new_text: z.string() });

export const writeFileTool = (options: WritingOptions) =>
  tool({
    description: toolMarker('t3b82d277'),
    inputSchema: fileSchema,
    execute: async (file, { abortSignal }) =>
      (await answersWithNotes(options, [await writeOne(options, file)], abortSignal)).join(),
  });

export const writeFilesTool = (options: WritingOptions) =>
  tool({
    description: toolMarker('write_files'),
    inputSchema: z.object({ files: z.array(fileSchema).min(1).max(12) }),
    async execute({ files }, { abortSignal }) {
      const targets = await Promise.all(files.map(({ path }) => resolveInProject(options.projectDir, path)));
      const twice = files[targets.findIndex((target, index) => targets.indexOf(target) < index)];
      if (twice) throw new Error(`write failed: ${twice.path} appears twice, nothing was written`);
      const results = await Promise.all(
        files.map((file) =>
          writeOne(options, file).catch((error) => `write failed: ${file.path}: ${messageOf(error)}`),
        ),
      );
      const written = results.filter((result) => typeof result !== 'string');
      if (written.length === 0) throw new Error(results.join('\n'));
      const answers = await answersWithNotes(options, written, abortSignal);
      return results
        .map((result) => (typeof result === 'string' ? result : answers[written.indexOf(result)]))
        .join('\n');
    },
  });

export const editFileTool = (options: WritingOptions) =>
  tool({
    description: toolMarker('td40dd0dc'),
    inputSchema: z.object({
      path: z.string(),
      old_text: z.string().optional(),
      new_text: z.string().optional(),
      edits: z.array(editSchema).min(1).max(30).optional().describe(toolMarker('t7821f5e0')),
    }),
    async execute({ path, old_text, new_text = '', edits: several }, { abortSignal }) {
      const edits = several ?? (old_text === undefined ? [] : [{ old_text, new_text }]);
      if (edits.length === 0) throw new Error('edit failed: give old_text/new_text or edits');
      const file = await resolveInProject(options.projectDir, path);
      const bytes = await readFile(file);
      // Written back as text, everything else in it would be spoilt.
      if (!isUtf8(bytes)) throw new Error(`edit failed: ${path} is not UTF-8 text`);
      // Each time anew: the file may hold secrets that nobody had met before.
      const asRead = (words: string) => new SecretMask(options.projectDir).hide(words);
      const before = bytes.toString();
      const text = applyEdits(asRead(before), edits, path, asRead);
      const answer = `edited ${path}${edits.length > 1 ? ` (${edits.length} edits)` : ''}`;
      const written = await save(options, file, text, answer, before);
      return (await answersWithNotes(options, [written], abortSignal)).join();
    },
  });

export const updateTasksTool = (projectDir: string) =>
  tool({
    description: toolMarker('t40caed60'),
    inputSchema: z.object({ markdown: z.string().describe(toolMarker('ta53cc78b')) }),
    async execute({ markdown }) {
      await replaceFile(await resolveInProject(projectDir, tasksFile), `${markdown.trim()}\n`);
      const { done, total } = parseTaskList(markdown);
      return `tasks updated: ${done}/${total} done`;
    },
  });

async function writeOne(
  options: WritingOptions,
  { path, content }: z.infer<typeof fileSchema>,
): Promise<Written> {
  const file = await resolveInProject(options.projectDir, path);
  return save(options, file, content, `wrote ${path} (${content.length} chars)`);
}

async function save(
  options: WritingOptions,
  file: string,
  text: string,
  answer: string,
  edited?: string,
): Promise<Written> {
  const path = relative(options.projectDir, file).replaceAll(sep, '/');
  await replaceText(options, path, text, edited);
  return { path, text, answer };
}

/** The answers, each with what the model should know about its file. */
async function answersWithNotes(
  { afterWrite }: WritingOptions,
  written: Written[],
  signal?: AbortSignal,
): Promise<string[]> {
  const paths = written.map(({ path }) => path);
  const notes = await afterWrite?.(paths, signal).catch((error: unknown) => {
    console.warn(`[agent] ${paths.join(', ')} written but not checked:`, error);
    return undefined;
  });
  return written.map(
    ({ path, text, answer }, index) => answer + (notes?.[index] ?? lineCountNote(path, text)),
  );
}

/**
 * Whole or not at all: a crash or a full disk must not leave half a file. Links and the mode stay. A text that the
 * agent doesn't know and no version has is never replaced, unless it is the `edited` one: an edit keeps the rest of it.
 */
async function replaceText(
  { projectDir, git, known }: WritingOptions,
  path: string,
  text: string,
  edited?: string,
): Promise<void> {
  const file = join(projectDir, path);
  const real = (await realPathOf(file)) ?? file;
  await assertWritable(projectDir, real);
  const saved = await git?.textsAtHead(projectDir, [path]);
  const state = await stat(real).catch(() => undefined);
  if (state && !state.isFile()) throw new Error(`not a file: ${path}`);
  const before = state ? await readFile(real, 'utf8') : '';
  const isKnown = before === '' || known.has(before) || saved?.includes(before);
  if (!isKnown && before !== edited)
    throw new Error(
      `${path} holds text that you haven't read and that no version has, so nothing was written. Somebody may have saved it while you work: read it, and keep what they have written. If it can't be read, write to another name.`,
    );
  const restored = new SecretMask(projectDir).restore(text, path, before);
  await replaceFile(real, restored, { mode: state?.mode });
  if (isKnown) known.add(restored);
}
