// What storage.ts does on a phone, in a browser.

const keyOf = (name: string) => `__APP_SLUG__.${name}`;

export function readStored(name: string): string {
  return localStorage.getItem(keyOf(name)) ?? "";
}

export function writeStored(name: string, content: string): void {
  localStorage.setItem(keyOf(name), content);
}
