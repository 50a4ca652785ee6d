/** The characters of an attached file that the model gets. */
export const attachmentTextLimit = 60_000;

export const plainText = (text: string): string => text.replaceAll('\r\n', '\n').replaceAll('\0', '').trim();
