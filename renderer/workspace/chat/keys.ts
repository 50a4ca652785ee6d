const onMac = () => document.documentElement.dataset.platform === 'mac';

export const composerKeyLabel = (): string => (onMac() ? '⌘L' : 'Ctrl+L');
export const jumpKeysLabel = (): string => (onMac() ? '⌥↑ / ⌥↓' : 'Alt+↑ / Alt+↓');

export function isComposerShortcut({ key, metaKey, ctrlKey, altKey, shiftKey }: KeyboardEvent): boolean {
  const [wanted, other] = onMac() ? [metaKey, ctrlKey] : [ctrlKey, metaKey];
  return key.toLowerCase() === 'l' && wanted && !other && !altKey && !shiftKey;
}

/** The keyboard belongs to a dialog or a menu for as long as it is open. */
export const isInOverlay = ({ target }: Event): boolean =>
  target instanceof Element && target.closest('.modal, .popover') !== null;
