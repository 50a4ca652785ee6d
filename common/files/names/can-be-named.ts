const forbidden = /[<>:"|?*\\\p{Cc}]|[^.].*[. ]$/u;
/** Taken by devices, whatever ending follows. */
const device = /^(con|prn|aux|nul|com[\d¹²³]|lpt[\d¹²³]) *(\.|$)/i;

/**
 * Answers of one file after the other whether this computer can have it. Only Linux tells `Plan.md` from `plan.md`:
 * elsewhere the second would be written over the first.
 */
export function makeNameCheck(platform: NodeJS.Platform = process.platform): (path: string) => boolean {
  const taken = new Map<string, string>();
  return (path) => {
    if (!canBeNamed(path, platform)) return false;
    const name = platform === 'linux' ? path : path.toLowerCase();
    if (!taken.has(name)) taken.set(name, path);
    return taken.get(name) === path;
  };
}

/** Windows can't have each file of a Mac, which writes "12/30 plan" as `12:30 plan`. */
const canBeNamed = (path: string, platform: NodeJS.Platform): boolean =>
  platform !== 'win32' || path.split('/').every((name) => !forbidden.test(name) && !device.test(name));
