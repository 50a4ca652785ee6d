// Brings this app to the Expo release in `expo-sdk.json`: `node scripts/upgrade-expo.mjs PNPM`, with pnpm's path.
import { spawnSync } from "node:child_process";
import { readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

const scripts = dirname(fileURLToPath(import.meta.url));
const project = dirname(scripts);
const packageFile = join(project, "package.json");
const pnpm = process.argv[2] ?? "pnpm";

const versions = JSON.parse(readFileSync(join(scripts, "expo-sdk.json"), "utf8"));
const before = readFileSync(packageFile, "utf8");
const settings = JSON.parse(before);

// Only what the app uses is raised; nothing is added.
for (const [name, version] of Object.entries(versions)) {
  if (settings.devDependencies?.[name]) settings.devDependencies[name] = version;
  else if (settings.dependencies?.[name]) settings.dependencies[name] = version;
}
writeFileSync(packageFile, `${JSON.stringify(settings, null, 2)}\n`);

const run = (...args) => spawnSync(pnpm, args, { cwd: project, stdio: "inherit" }).status === 0;
if (!run("install", "--no-frozen-lockfile", "--prefer-offline")) {
  writeFileSync(packageFile, before);
  process.stderr.write("The new packages could not be installed; the app stays as it was.\n");
  process.exit(1);
}
// Packages that this list doesn't name have versions of their own for each release.
if (!run("exec", "expo", "install", "--fix")) {
  process.stderr.write("Some further packages may still need a newer version.\n");
}
