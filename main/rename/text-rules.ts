import { parseJson } from '../../common/formats/json-text.ts';
import { decodeXml, escapeXml } from '../../common/formats/xml-text.ts';
import {
  isPermissionKey,
  type Names,
  noteEdits,
  type RenameRule,
  type Rewritten,
  withNewName,
} from './rule.ts';

export const renameInInfoPlist: RenameRule = (text, names) => {
  const { edits, note } = noteEdits();
  // An extension of the app has a name of its own.
  if (text.includes('<key>NSExtension</key>')) return { text, edits };
  const entry = /(?<=<key>([A-Za-z]+)<\/key>\s*<string>)[^<]*(?=<\/string>)/g;
  const renamed = text.replace(entry, (written, key: string) => {
    const value = decodeXml(written);
    const isName = key === 'CFBundleDisplayName' && !written.includes('$(');
    if (!isName && !isPermissionKey(key)) return written;
    const after = isName ? names.newName : withNewName(value, names);
    return note(isName ? 'desk' : 'permission', value, after) ? escapeXml(after) : written;
  });
  return { text: renamed, edits };
};

/** With `oldNamesOnly` a language that has a name of its own keeps it. */
export function renameInStringsXml(
  text: string,
  { oldNames, newName }: Names,
  oldNamesOnly = false,
): Rewritten {
  const { edits, note } = noteEdits();
  const renamed = text.replace(/(?<=<string name="app_name"[^>]*>)[^<]*(?=<\/string>)/g, (written) => {
    const value = decodeXml(written).replace(/\\(["'])/g, '$1');
    if (written.startsWith('@') || (oldNamesOnly && !oldNames.includes(value))) return written;
    return note('desk', value, newName) ? escapeXml(newName).replaceAll("'", "\\'") : written;
  });
  return { text: renamed, edits };
}

export const renameInManifest: RenameRule = (text, { newName }) => {
  const { edits, note } = noteEdits();
  const renamed = text.replace(/(?<=<application\b[^>]*\sandroid:label=")[^"]*/, (written) => {
    if (written.startsWith('@') || written.includes('${')) return written;
    return note('desk', decodeXml(written), newName) ? escapeXml(newName) : written;
  });
  return { text: renamed, edits };
};

export const renameInI18nTitle: RenameRule = (text, { oldNames, newName }) => {
  const { edits, note } = noteEdits();
  const renamed = text.replace(/(?<="app\.title"\s*:\s*)"(?:[^"\\\n]|\\.)*"/g, (written) => {
    const value = parseJson(written);
    const isOld = typeof value === 'string' && oldNames.includes(value);
    return isOld && note('title', value, newName) ? JSON.stringify(newName) : written;
  });
  return { text: renamed, edits };
};

export const renameInServerPage: RenameRule = (text, { oldNames, newName }) => {
  const { edits, note } = noteEdits();
  const shown = newName.replace(/[{}<>]/g, '');
  const renamed = text.replace(/(?<=「)[^「」]*(?=」的后端接口服务)/g, (name) =>
    oldNames.includes(name) && note('server', name, shown) ? shown : name,
  );
  return { text: renamed, edits };
};
