// These functions run in a process of their own, written out as text: they may use nothing from outside themselves.
import { sourceOf } from '../../../../common/source-of.ts';
import { maxFileLines, maxFunctionLines } from './limits.ts';

/** What is needed of the project's `typescript` package. */
interface Compiler {
  SyntaxKind: Record<number, string>;
  ScriptKind: { TS: number; TSX: number };
  ScriptTarget: { Latest: number };
  createSourceFile(name: string, text: string, target: number, withParents: true, kind: number): SourceFile;
}

interface SyntaxNode {
  kind: number;
  parent?: SyntaxNode;
  name?: SyntaxNode;
  body?: SyntaxNode;
  expression?: SyntaxNode;
  moduleSpecifier?: { text: string };
  getStart(): number;
  getEnd(): number;
  getText(): string;
  forEachChild(visit: (child: SyntaxNode) => void): void;
}

interface SourceFile extends SyntaxNode {
  getLineAndCharacterOfPosition(position: number): { line: number };
}

interface Limits {
  maxFile: number;
  maxFn: number;
}

function examine(ts: Compiler, file: string, text: string, { maxFile, maxFn }: Limits): string[] {
  const problems: string[] = [];
  const lines = text.split('\n').length;
  if (lines > maxFile) problems.push(`${file}: 文件 ${lines} 行(上限 ${maxFile}),按职责拆成几个文件`);

  const language = /x$/i.test(file) ? ts.ScriptKind.TSX : ts.ScriptKind.TS;
  const source = ts.createSourceFile(file, text, ts.ScriptTarget.Latest, true, language);
  const lineAt = (position: number) => source.getLineAndCharacterOfPosition(position).line + 1;
  const is = (node: SyntaxNode | undefined, ...kinds: string[]) =>
    node !== undefined && kinds.includes(ts.SyntaxKind[node.kind] ?? '');
  const isClient = /^\s*(['"])use client\1/.test(text);
  const serverModule = /(^|\/)(db|server)(\/|$)|^drizzle-orm|^@neondatabase\/|^(postgres|server-only)$/;
  const logLines: number[] = [];
  let anyCount = 0;

  const measure = (node: SyntaxNode, body: SyntaxNode) => {
    const length = lineAt(body.getEnd()) - lineAt(body.getStart()) + 1;
    if (length <= maxFn) return;
    const holder = is(node.parent, 'VariableDeclaration', 'PropertyAssignment') ? node.parent : undefined;
    const name = (node.name ?? holder?.name)?.getText() ?? '(匿名函数)';
    const place = `${file}:${lineAt(node.getStart())}`;
    problems.push(`${place} 函数 ${name} ${length} 行(上限 ${maxFn}),拆成几个有名字的小函数 / 子组件`);
  };
  const visit = (node: SyntaxNode) => {
    const { body, expression, moduleSpecifier: from } = node;
    const isFunction = is(
      node,
      'FunctionDeclaration',
      'MethodDeclaration',
      'ArrowFunction',
      'FunctionExpression',
    );
    if (isFunction && body && is(body, 'Block')) measure(node, body);
    if (is(node, 'AnyKeyword')) anyCount += 1;
    if (is(node, 'CallExpression') && expression?.getText() === 'console.log')
      logLines.push(lineAt(node.getStart()));
    if (isClient && is(node, 'ImportDeclaration') && from && serverModule.test(from.text)) {
      problems.push(
        `${file}: 浏览器端组件('use client')引入了服务端模块 ${from.text},数据库只能在服务端访问`,
      );
    }
    node.forEachChild(visit);
  };
  visit(source);
  if (anyCount > 0) problems.push(`${file}: 用了 ${anyCount} 处 any,写清类型(拿不到就用 unknown 再判断)`);
  if (logLines.length > 0)
    problems.push(`${file}:${logLines.slice(0, 3).join(',')} 留有调试用的 console.log`);
  return problems;
}

function report(files: string[], limits: Limits, examineOne: typeof examine): void {
  const { readFileSync } = process.getBuiltinModule('node:fs');
  const { createRequire } = process.getBuiltinModule('node:module');
  const attempt = <T>(work: () => T) => {
    try {
      return work();
    } catch {
      return undefined;
    }
  };
  const ts = attempt((): Compiler => createRequire(`${process.cwd()}/package.json`)('typescript'));
  const examined = files.flatMap((file) => {
    const text = attempt(() => readFileSync(file, 'utf8'));
    return ts && text !== undefined ? [examineOne(ts, file, text, limits)] : [];
  });
  const answer = examined.length > 0 ? { problems: examined.flat() } : {};
  process.stdout.write(`\n${JSON.stringify(answer)}\n`);
}

/** Run in the project's folder, it prints the findings in these files as one line of JSON. */
export const hygieneScript = (files: string[]): string =>
  sourceOf(report, files, { maxFile: maxFileLines, maxFn: maxFunctionLines }, examine);
