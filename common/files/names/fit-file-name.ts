/** An archive holds so many bytes of a file's name, and with a longer one no product can be synced or published. */
export const fileNameBytes = 100;

/** As much of `title` as there is room for, and behind it the whole `ending`. */
export function fitFileName(title: string, ending: string, most = fileNameBytes): string {
  const room = new Uint8Array(Math.max(0, most - Buffer.byteLength(ending)));
  return title.slice(0, new TextEncoder().encodeInto(title, room).read) + ending;
}
