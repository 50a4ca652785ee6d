const forbidden = /[<>:"|?*\\\p{Cc}]|[^.].*[. ]$/u;
/** Taken by devices, whatever ending follows. */
const device = /^(con|prn|aux|nul|com[\d¹²³]|lpt[\d¹²³]) *(\.|$)/i;

/** Windows can't have each file of a Mac, which writes "12/30 plan" as `12:30 plan`. */
export const canBeNamed = (path: string, platform: NodeJS.Platform = process.platform): boolean =>
  platform !== 'win32' || path.split('/').every((name) => !forbidden.test(name) && !device.test(name));
