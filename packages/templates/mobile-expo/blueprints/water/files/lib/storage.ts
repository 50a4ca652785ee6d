// On a phone each name is a file in the app's own folder. A browser takes storage.web.ts instead.
import { File, Paths } from "expo-file-system";

const fileOf = (name: string) => new File(Paths.document, `${name}.txt`);

export function readStored(name: string): string {
  const file = fileOf(name);
  return file.exists ? file.textSync() : "";
}

export function writeStored(name: string, content: string): void {
  const file = fileOf(name);
  if (!file.exists) file.create();
  file.writeSync(content);
}
