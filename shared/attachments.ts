/** What the window and the main process agree on about the files of a message. */

export const attachmentsPerMessage = 4;

export const attachmentLimitBytes = 20 * 1024 * 1024;

/** The pictures that a model can look at; all others travel as files. */
export const isImageType = (mediaType: string): boolean => /^image\/(png|jpeg|webp|gif)$/.test(mediaType);
