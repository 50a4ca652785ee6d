/** The small boat beside the product's name; it sits on the horizon of the sidebar. */
export function BoatSign() {
  return (
    <svg width="28" height="28" viewBox="0 0 28 28" aria-hidden="true">
      <path d="M13.5 3.5v14.5H24c-.4-6.5-4.2-12-10.5-14.500z" fill="var(--attention)" />
      <path d="M11.5 8v10H5C6.5 14.2 8.7 10.8 11.5 8z" fill="var(--attention)" opacity=".55" />
      <path d="M2 20h24c-.7 3.4-2.2 6-4.4 8H6.800C4.3 26.2 2.7 23.5 2 20z" fill="var(--accent)" />
    </svg>
  );
}
