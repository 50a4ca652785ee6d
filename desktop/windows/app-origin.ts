/** The address of the interface page. The browser never connects to port 1, so only the shell can answer there. */
export const APP_ORIGIN = 'http://tova.localhost:1';
