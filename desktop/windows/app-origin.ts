/** The address of the interface page. The browser never connects to port 1, so only the shell can answer there. */
export const appOrigin = 'http://tova.localhost:1';

/** Notifications come from a page of its own. Frames of the interface page could else show some in its place. */
export const notesOrigin = 'http://tova.localhost:7';
