// Brings the database in line with src/db/schema.ts. What would delete data has to be confirmed: by a person at a
// terminal, or with `--force`.
import { spawnSync } from "node:child_process";

const asked = process.stdin.isTTY && process.stdout.isTTY;
const { status, stdout, stderr } = spawnSync(
  process.execPath,
  ["node_modules/drizzle-kit/bin.cjs", "push", ...process.argv.slice(2)],
  { encoding: "utf8", stdio: asked ? "inherit" : ["ignore", "pipe", "pipe"] },
);
const output = `${stdout ?? ""}${stderr ?? ""}`;
const unconfirmed = output.includes("Interactive prompts require a TTY");
process.stdout.write(output);
if (unconfirmed) {
  process.stdout.write(
    "\nNothing was changed, because this needs a confirmation. `pnpm db:push --force` does it.\n",
  );
}
process.exit(unconfirmed ? 1 : (status ?? 1));
