import { access, constants } from 'node:fs/promises';
import { dirname } from 'node:path';
import { errorCode } from '../../common/replace-file.ts';
import { scriptAfterExit } from '../application/after-exit.ts';
import { applicationBundle } from '../application/applications-folder.ts';
import type { Folders } from '../application/folders.ts';
import { lastingPowerShell } from '../system/scripts.ts';
import type { Command } from '../system/start-alone.ts';

interface Installation {
  /** A tar or zip archive whose single folder is the new application. */
  archive: string;
  place: { folder: string; start: string[] };
  restart: boolean;
  /** The process to wait for. */
  pid: number;
}

/** The folder that an update replaces, and how the application in it is started. */
export function placeOf(
  { program, resources }: Pick<Folders, 'program' | 'resources'>,
  platform: NodeJS.Platform,
): Installation['place'] {
  const bundle = platform === 'darwin' ? applicationBundle(program) : undefined;
  if (bundle) return { folder: bundle.path, start: ['open', bundle.path] };
  return { folder: dirname(resources), start: [process.execPath, ...process.argv.slice(1, 2)] };
}

/** Fails early: an update that can't be put in its place would be fetched and tried again and again. */
export async function assertReplaceable(folder: string): Promise<void> {
  try {
    await Promise.all([folder, dirname(folder)].map((path) => access(path, constants.W_OK)));
  } catch (error) {
    const reason =
      errorCode(error) === 'EROFS' ? 'it lies on a read-only volume' : 'its folder is write-protected';
    throw new Error(`The application can't be replaced: ${reason}`, { cause: error });
  }
}

/** The old application stays in its place until the new one is unpacked beside it, and comes back if the swap fails. */
const SWAP = `archive=$2 place=$3 restart=$4
shift 4
rm -rf "$place.new" "$place.old"
if mkdir "$place.new" && tar -xf "$archive" -C "$place.new" --strip-components=1 && mv "$place" "$place.old"; then
  if mv "$place.new" "$place"; then rm -rf "$place.old"; else mv "$place.old" "$place"; fi
fi
rm -rf "$place.new" "$archive"
if [ "$restart" = yes ]; then exec "$@"; fi`;

// Programs that the application started may hold its folder for a moment longer.
const WINDOWS_SWAP = [
  'Wait-Process -Id $env:UPDATE_PID -ErrorAction SilentlyContinue',
  '$place = $env:UPDATE_PLACE; $new = "$place.new"; $old = "$place.old"',
  'Remove-Item -LiteralPath $new, $old -Recurse -Force -ErrorAction SilentlyContinue',
  `try {
    [void](New-Item -ItemType Directory -Path $new)
    tar.exe -xf $env:UPDATE_ARCHIVE -C $new --strip-components=1
    if ($LASTEXITCODE -ne 0) { throw 'The archive cannot be unpacked' }
    for ($try = 1; ; $try++) {
      try { Move-Item -LiteralPath $place $old; break } catch { if ($try -eq 20) { throw }; Start-Sleep -Milliseconds 500 }
    }
    try { Move-Item -LiteralPath $new $place } catch { Move-Item -LiteralPath $old $place }
  } finally {
    Remove-Item -LiteralPath $new, $old, $env:UPDATE_ARCHIVE -Recurse -Force -ErrorAction SilentlyContinue
    if ($env:UPDATE_START) { Start-Process -FilePath $env:UPDATE_START -ArgumentList $env:UPDATE_ARGUMENTS }
  }`,
];

export function installer(
  { archive, place, restart, pid }: Installation,
  platform: NodeJS.Platform,
): Command {
  if (platform !== 'win32') {
    return scriptAfterExit(pid, SWAP, [archive, place.folder, restart ? 'yes' : 'no', ...place.start]);
  }
  const [program = '', ...args] = place.start;
  return lastingPowerShell(WINDOWS_SWAP, {
    UPDATE_PID: String(pid),
    UPDATE_ARCHIVE: archive,
    UPDATE_PLACE: place.folder,
    UPDATE_START: restart ? program : '',
    UPDATE_ARGUMENTS: args.map((arg) => `"${arg}"`).join(' '),
  });
}
