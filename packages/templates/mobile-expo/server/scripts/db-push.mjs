// Brings the database in line with src/db/schema.ts. What would delete data has to be confirmed: by a person at a
// terminal, or with `--force`.
import { spawnSync } from "node:child_process";

const asked = process.stdin.isTTY && process.stdout.isTTY;
const { status, stdout, stderr } = spawnSync(
  process.execPath,
  ["node_modules/drizzle-kit/bin.cjs", "push", ...process.argv.slice(2)],
  { encoding: "utf8", stdio: asked ? "inherit" : ["ignore", "pipe", "pipe"] },
);
if (asked) process.exit(status ?? 1);

const output = `${stdout ?? ""}${stderr ?? ""}`;
process.stdout.write(output);
// drizzle-kit also ends with 0 when the schema is broken or a statement was refused.
if (status === 0 && /Changes applied|No changes detected/.test(output)) process.exit(0);

const reason = output.includes("Interactive prompts require a TTY")
  ? "Nothing was changed, because this needs a confirmation. `pnpm db:push --force` does it."
  : (/^\w*Error: .*/m.exec(output)?.[0] ?? "The database could not be reached or read.");
process.stdout.write(`\n${reason}\n`);
process.exit(1);
