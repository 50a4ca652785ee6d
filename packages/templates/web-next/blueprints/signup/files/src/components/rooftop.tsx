/** Twelve lamps along the sagging wire. */
const lamps = Array.from({ length: 12 }, (_, index) => {
  // The middle of each of twelve equal parts of the wire, so no lamp sits on a pole: the first is
  // at 0.5 / 12, about 0.04, the last at about 0.96.
  const along = (index + 0.5) / 12;
  // This is the curve of the wire path below, moved down by 6, so the lamps hang just under it;
  // change one and the other must follow. The first lamp lands at x 574, y 219 and the last at x
  // 876, y 119.
  return { x: Math.round(560 + 330 * along), y: Math.round(216 - 110 * along + 200 * along * (1 - along)) };
});

/** Where each guest sits, and how tall. */
const guests = [
  [770, 0],
  [812, 8],
  [900, 2],
  [938, 14],
  [1030, 0],
  [1072, 6],
  [1160, 4],
];

/** The roof at dusk: the city behind, a screen, lamps and the audience. On a phone its middle is cut to the screen. */
export function Rooftop() {
  // Later shapes cover earlier ones, so the order matters: the guests hide part of the scene
  // behind them, and the last strip, from y 396 down, hides the lower ends of their bodies. A
  // guest's second number is added to 334, so 14 puts the head at y 348, lower than its
  // neighbours. City and strip run from x -2000 to 3440 to fill wide screens.
  return (
    <svg
      viewBox="0 0 1440 440"
      aria-hidden="true"
      className="absolute bottom-0 left-1/2 -z-10 w-216 max-w-none -translate-x-[68%] overflow-visible lg:w-360 lg:-translate-x-[54%] xl:-translate-x-1/2"
    >
      <defs>
        <pattern id="city" y="250" width="520" height="190" patternUnits="userSpaceOnUse">
          <path
            d="M0 190V92h44V64h52v50h30V84h26V50h8V30h4v20h8v34h20v42h48V74h60v30h34V58l28-18 28 18v62h40V88h54v24h36v78z"
            className="fill-dusk"
          />
          <path
            d="M56 78h6v8h-6zm20 18h6v8h-6zm82 2h6v8h-6zm96-10h6v8h-6zm22 20h6v8h-6zm74-36h6v8h-6zm18 22h6v8h-6zm78 8h6v8h-6z"
            className="fill-lamp/70"
          />
        </pattern>
      </defs>
      <path d="M-2000 250h5440v190h-5440z" fill="url(#city)" />
      <path
        d="M560 400V210M896 400V100M1224 400V100"
        className="stroke-night"
        strokeWidth="6"
        strokeLinecap="round"
      />
      <path d="M560 210q165 45 330-110" fill="none" className="stroke-night" strokeWidth="2" />
      {lamps.map(({ x, y }) => (
        <circle key={x} cx={x} cy={y} r="5" className="fill-lamp stroke-lamp/25" strokeWidth="12" />
      ))}
      <rect x="886" y="98" width="348" height="212" rx="6" className="fill-moon" />
      <svg x="896" y="108" width="328" height="192" aria-hidden="true">
        <path d="M0 0h328v192H0z" className="fill-lamp" />
        <circle cx="216" cy="112" r="54" className="fill-sunset" />
        <path d="M0 128h328v64H0z" fill="#3f8f9b" />
        <path
          d="M176 141h80m-64 13h48m-34 13h20"
          className="stroke-lamp"
          strokeWidth="4"
          strokeLinecap="round"
        />
        <path d="M98 52v78H52zm6 22 30 56h-30z" className="fill-moon" />
        <path d="M54 136h84l-14 16H68z" className="fill-night" />
      </svg>
      {guests.map(([x, lower]) => (
        <g key={x} transform={`translate(${x} ${334 + lower})`} className="fill-night">
          <circle r="14" />
          <path d="M-24 70V38q0-22 24-22t24 22v32z" />
        </g>
      ))}
      <path d="M-2000 396h5440v45h-5440z" className="fill-night" />
    </svg>
  );
}
