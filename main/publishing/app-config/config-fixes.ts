import { asObject } from '../../../shared/as-object.ts';
import { editAppJson } from '../../projects/records/app-json.ts';
import { mediaPermissions, permissionPrefix, shortPermission } from './permission-names.ts';

const permissionForm = /^[A-Z][A-Z0-9_]{2,63}$/;

/** Keeps permissions out of the build, whatever asks for them. False without a valid name or without `app.json`. */
export async function blockAndroidPermissions(dir: string, names: readonly string[]): Promise<boolean> {
  const wanted = new Set(names.map(shortPermission).filter((name) => permissionForm.test(name)));
  if (wanted.size === 0) return false;
  const short = (entry: unknown) => shortPermission(String(entry));
  return editAppJson(dir, (settings) => {
    const android = { ...asObject(settings.android) };
    const blocked: unknown[] = Array.isArray(android.blockedPermissions) ? android.blockedPermissions : [];
    const added = [...wanted].filter((name) => !blocked.map(short).includes(name));
    android.blockedPermissions = [...blocked, ...added.map((name) => permissionPrefix + name)];
    if (Array.isArray(android.permissions)) {
      android.permissions = android.permissions.filter((entry) => !wanted.has(short(entry)));
    }
    settings.android = android;
  });
}

export const blockMediaPermissions = (dir: string): Promise<boolean> =>
  blockAndroidPermissions(dir, mediaPermissions);

export const disableTabletSupport = (dir: string): Promise<boolean> =>
  editAppJson(dir, (settings) => {
    settings.ios = { ...asObject(settings.ios), supportsTablet: false };
  });
