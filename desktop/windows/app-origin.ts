/** The address of the interface page. The browser never connects to port 1, so only the shell can answer there. */
export const APP_ORIGIN = 'http://tova.localhost:1';

/** Notifications come from a page of its own. Frames of the interface page could else show some in its place. */
export const NOTES_ORIGIN = 'http://tova.localhost:7';
