/**
 * Keeps the system's own tooltip away while ours is in charge: the title is blanked, and given back at the
 * end in its newest form. A screen that changes the title meanwhile is heard through `changed`.
 */
export function suppressNativeTitle(element: Element, changed: (title: string | null) => void): () => void {
  let title = element.getAttribute('title');
  if (!title) return () => {};
  const watch = new MutationObserver(() => {
    const now = element.getAttribute('title');
    if (now === '') return; // our own blank, or a screen that has nothing to say
    title = now;
    if (now) blank();
    changed(now);
  });
  const blank = () => {
    element.setAttribute('title', '');
    watch.takeRecords();
  };
  watch.observe(element, { attributes: true, attributeFilter: ['title'] });
  blank();
  return () => {
    watch.disconnect();
    if (title && element.getAttribute('title') === '') element.setAttribute('title', title);
  };
}
