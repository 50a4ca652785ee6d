/** Project files shown in the window are named `tova-file://p/<project>/<path>` and loaded from this origin. */
export const projectFileHost = 'tova-file.invalid';
export const projectFileOrigin = `https://${projectFileHost}`;

const encodePath = (path: string) => path.split('/').map(encodeURIComponent).join('/');

/** The name that is stored and passed on. */
export const projectFileUrl = (projectId: string, path: string) =>
  `tova-file://p/${encodeURIComponent(projectId)}/${encodePath(path)}`;

/** The address under which the window can load a named file; other addresses stay as they are. */
export const loadableUrl = (url: string) => url.replace(/^tova-file:\/\//, `${projectFileOrigin}/`);

/** Where a website at `base` has the file that it publishes as `online`. */
export const addressUnder = (base: string, online: string) =>
  `${base.replace(/\/+$/, '')}/${encodePath(online)}`;
