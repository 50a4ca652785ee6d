/** Where the local cloud listens when `npm start` runs without another cloud named in `VELMORA_CLOUD_URL`. */
export const localCloudPort = 47310;
export const defaultCloudUrl = `http://127.0.0.1:${localCloudPort}`;
