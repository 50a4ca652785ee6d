/** A sheet with the places of a page only pencilled in: a picture, a few words, a button. */
export function BlankSheet() {
  return (
    <svg viewBox="12 12 456 376" fill="none" aria-hidden="true" className="w-full">
      <rect x="12" y="12" width="456" height="376" rx="14" className="fill-sheet" />
      <g className="stroke-line" strokeWidth="1.75" strokeLinecap="round" strokeDasharray="0.5 6">
        <path d="M44 52h56M340 52h28M384 52h28M428 52h8" />
        <rect x="44" y="84" width="392" height="164" rx="8" />
        <path d="M44 214c52-46 92-46 136-8 34 30 60 24 92-6 46-44 100-40 164 16" />
        <path d="M44 282h208M44 306h164" />
        <rect x="44" y="332" width="92" height="30" rx="15" />
        <rect x="296" y="276" width="62" height="86" rx="8" />
        <rect x="374" y="276" width="62" height="86" rx="8" />
      </g>
      <circle cx="340" cy="134" r="17" className="fill-accent" />
    </svg>
  );
}
