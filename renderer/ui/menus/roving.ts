/** The member of a group that a key leads to, around the ends; nothing for other keys and for groups of one. */
export function rovingIndex(key: string, index: number, count: number): number | undefined {
  if (count < 2) return undefined;
  switch (key) {
    case 'ArrowRight':
    case 'ArrowDown':
      return (index + 1) % count;
    case 'ArrowLeft':
    case 'ArrowUp':
      return index <= 0 ? count - 1 : index - 1;
    case 'Home':
      return 0;
    case 'End':
      return count - 1;
    default:
      return undefined;
  }
}

const groups: Record<string, string> = { tab: '[role="tablist"]', radio: '[role="radiogroup"]' };

/** Lets the arrow keys move through every row of tabs and every group of choices in the page, and choose at once. */
export function installRovingKeys(root: Document | HTMLElement = document): void {
  root.addEventListener('keydown', (pressed) => {
    const event = pressed as KeyboardEvent;
    const member = event.target;
    if (!(member instanceof HTMLElement) || event.altKey || event.metaKey || event.ctrlKey) return;
    const role = member.getAttribute('role') ?? '';
    const group = groups[role] && member.closest(groups[role]);
    if (!group) return;
    const members = [...group.querySelectorAll<HTMLElement>(`[role="${role}"]:not(:disabled)`)];
    const next = rovingIndex(event.key, members.indexOf(member), members.length);
    if (next === undefined) return;
    event.preventDefault();
    members[next]?.focus();
    members[next]?.click();
  });
}
