// Adds a ready-made part to this project: `node scripts/add-kit.mjs NAME`. Doing it again does no harm.
import { cpSync, existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { dirname, join, relative, sep } from "node:path";
import { fileURLToPath } from "node:url";

const project = dirname(dirname(fileURLToPath(import.meta.url)));
const kits = join(project, "kits");
const names = existsSync(kits)
  ? readdirSync(kits).filter((name) => existsSync(join(kits, name, "files")))
  : [];
const name = process.argv[2];

if (!names.includes(name)) {
  process.stderr.write(`There is no kit "${name ?? ""}". There are: ${names.join(", ") || "none"}.\n`);
  process.exit(1);
}

const files = join(kits, name, "files");
const { keep = [] } = JSON.parse(readFileSync(join(kits, name, "kit.json"), "utf8"));

/** What the project has made its own since the kit came is never taken back. */
function isOurs(source) {
  const path = relative(files, source).split(sep).join("/");
  return keep.includes(path) && existsSync(join(project, path));
}

cpSync(files, project, { recursive: true, filter: (source) => !isOurs(source) });
const paths = readdirSync(files, { recursive: true }).filter((path) => statSync(join(files, path)).isFile());
process.stdout.write(`Added the kit "${name}":\n${paths.sort().join("\n").split(sep).join("/")}\n`);
