import { extname } from 'node:path';
import { walkDirSync } from '../../common/files/walk-files.ts';
import { parseEnv } from '../../common/formats/env-text.ts';
import { holdsVariables } from '../projects/running/env-local.ts';
import { readForeignFileNow } from '../projects/stack/read-foreign-file.ts';

interface Secret {
  mask: string;
  /** As a program prints it, and as a file may hold it. */
  spellings: string[];
  /** Where it counts as the secret. */
  place: string;
}

const secretName = /KEY|TOKEN|SECRET|PASSW|CREDENTIAL/i;
const passwordInAddress = /^[a-z][\w+.-]*:\/\/[^:/@\s]*:(\S+)@/i;
/** Such as `postgres`: masked everywhere, it would make the code unreadable. */
const ordinaryWord = /^([a-z]{1,15}|.{1,7})$/i;
const anyMask = /\[secret:[A-Za-z_]\w*\]/g;

function secretsIn(envText: string): Secret[] {
  return [...parseEnv(envText)].flatMap(([name, whole]) => {
    const value = secretName.test(name) ? whole : passwordInAddress.exec(whole)?.[1];
    if (!value) return [];
    const isWord = ordinaryWord.test(value);
    if (isWord && value !== whole) return [];
    const spellings = [value, value.replace(/\$(?=[\w{])/g, '\\$'), JSON.stringify(value).slice(1, -1)];
    return { mask: `[secret:${name}]`, spellings, place: isWord ? `(?<=\\b${name} ?= ?["'\`]?)` : '' };
  });
}

/** As deep as the apps of a workspace lie. */
const ownFiles = { maxDepth: 2, skipDotDirs: true, ignoreDirs: new Set(['node_modules']) };

/** The project's own files of variables, and those that were attached to messages. */
function variableFiles(projectDir: string): string[] {
  const own = walkDirSync(projectDir, ownFiles).filter(({ name }) => holdsVariables(name));
  const attached = walkDirSync(projectDir, { start: '.velmora/uploads' });
  return [...own, ...attached.filter(({ name }) => holdsVariables(extname(name)))].map(({ abs }) => abs);
}

/** A project's keys and passwords as they are now. The model and the chat get a mask in place of each. */
export class SecretMask {
  readonly #secrets: Secret[];
  /** The longest first: one secret may be a part of another. */
  readonly #spelled: { spelling: string; secret: Secret }[];
  readonly #pattern: RegExp;

  constructor(projectDir: string) {
    this.#secrets = variableFiles(projectDir).map(readForeignFileNow).flatMap(secretsIn);
    this.#spelled = this.#secrets
      .flatMap((secret) => secret.spellings.map((spelling) => ({ spelling, secret })))
      .sort((a, b) => b.spelling.length - a.spelling.length);
    const ways = this.#spelled.map(({ spelling, secret }) => secret.place + RegExp.escape(spelling));
    this.#pattern = new RegExp(ways.join('|') || '(?!)', 'g');
  }

  hide(text: string): string {
    const maskOf = (found: string) => this.#spelled.find(({ spelling }) => spelling === found)?.secret.mask;
    return text.replace(this.#pattern, (found) => maskOf(found) ?? found);
  }

  /** In every text of plain data. */
  hideIn<Data>(data: Data): Data {
    if (this.#secrets.length === 0 || data === undefined) return data;
    const hidden = (_key: string, value: unknown) => (typeof value === 'string' ? this.hide(value) : value);
    return JSON.parse(JSON.stringify(data, hidden));
  }

  /**
   * What to write for a text that the model has made from a masked reading. A secret goes back only into a file that
   * held it, and no file of variables may lose one: nobody could bring it back.
   */
  restore(text: string, path: string, before: string): string {
    const restored = text.replace(anyMask, (mask) => this.#heldBy(before, mask));
    const isLost = ({ spellings }: Secret) => !spellings.some((spelling) => restored.includes(spelling));
    const lost = holdsVariables(path) && secretsIn(before).find(isLost);
    if (!lost) return restored;
    throw new Error(
      `${path} would lose ${lost.mask}, so nothing was written. Keep its line as you read it; only the person changes a secret.`,
    );
  }

  /** A program would take a mask for the value, and might write it over the real one. */
  refuseMasks(text: string): void {
    text.replace(anyMask, (mask) => this.#heldBy('', mask));
  }

  #heldBy(text: string, mask: string): string {
    const meant = this.#spelled.filter(({ secret }) => secret.mask === mask);
    if (meant.length === 0) return mask;
    const held = meant.find(({ spelling }) => text.includes(spelling));
    if (held) return held.spelling;
    throw new Error(`${mask} only stands for a secret value. Read the variable from process.env instead.`);
  }
}
