import { getTexts } from "@/i18n/server";
import idea from "./idea.json";

// A ready-made first page. It holds the place of the real product: replace it, and delete idea.json.

/** The fewer the words, the larger they stand. A Chinese character takes the room of two letters. */
function sizeOf(words: string): string {
  const room = words.replace(/\p{Script=Han}/gu, "xx").length;
  if (room <= 70) return "text-[clamp(2.25rem,5.8vw,4.75rem)]/[1.12]";
  return room <= 180 ? "text-[clamp(1.6rem,3.6vw,3rem)]/[1.2]" : "text-[clamp(1.15rem,2vw,1.6rem)]/[1.45]";
}

/** A boat sets out at sunrise. On a narrow screen the left of the picture is cut off. */
function Sea() {
  return (
    <svg
      viewBox="0 0 1440 340"
      preserveAspectRatio="xMaxYMax slice"
      aria-hidden="true"
      className="-mb-px h-[max(13rem,23.7vw)] w-full"
    >
      <circle cx="1130" cy="190" r="186" fill="#f0a35e" opacity="0.14" />
      <circle cx="1130" cy="190" r="146" fill="#f0a35e" opacity="0.24" />
      <circle cx="1130" cy="190" r="108" fill="#ee8a4c" />
      <path d="M0 222c180-34 300 22 500 0s320-32 520-4 300 8 420-10v132H0z" fill="#8fbdb4" />
      <g className="origin-[1010px_250px] -rotate-3 transition-transform duration-700 hover:rotate-3">
        <path
          d="M1016 84v140h-104c44-38 80-84 104-140z"
          fill="#fffdf7"
          stroke="#123c42"
          strokeWidth="3"
          strokeLinejoin="round"
        />
        <path d="M1026 124v100h64c-12-38-34-72-64-100z" fill="#123c42" />
        <path d="M900 234h208l-36 44H940z" fill="#b8452a" />
      </g>
      <path d="M0 256c220 30 340-24 560-6s300 26 480 12 280-22 400-6v84H0z" fill="#3f8583" />
      <path d="M0 304c200-30 380 10 580 4s320-28 500-12 260 14 360 0v44H0z" fill="#123c42" />
    </svg>
  );
}

export default async function HomePage() {
  const text = await getTexts();
  return (
    <div
      lang={idea.language}
      className="flex min-h-dvh flex-col bg-[light-dark(#faf1e1,#0b2126)] text-[light-dark(#123c42,#faf1e1)]"
    >
      <header className="flex flex-wrap items-baseline justify-between gap-x-8 gap-y-1 px-[7vw] pt-8">
        <p className="text-xl font-semibold tracking-tight wrap-anywhere">{text["app.title"]}</p>
        <p className="opacity-80">{idea.heading}</p>
      </header>
      <main className="flex flex-1 items-center px-[7vw] pt-12 pb-4">
        <h1
          data-testid="idea"
          className={`max-w-5xl font-semibold tracking-tight text-balance whitespace-pre-line wrap-anywhere first-letter:uppercase ${sizeOf(idea.words)}`}
        >
          {idea.words}
        </h1>
      </main>
      <Sea />
      <footer className="bg-[#123c42] px-[7vw] pt-2 pb-8 leading-relaxed text-[#d5e6e0]">{idea.note}</footer>
    </div>
  );
}
