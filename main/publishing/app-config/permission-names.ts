export const permissionPrefix = 'android.permission.';

export const mediaPermissions: readonly string[] = ['READ_MEDIA_IMAGES', 'READ_MEDIA_VIDEO'];

/** Android's own permissions are written with or without their prefix. */
export const shortPermission = (name: string): string =>
  name.startsWith(permissionPrefix) ? name.slice(permissionPrefix.length) : name;
