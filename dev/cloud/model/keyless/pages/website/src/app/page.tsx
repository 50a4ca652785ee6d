import { getTexts } from "@/i18n/server";
import idea from "./idea.json";

// A ready-made first page. It holds the place of the real product: replace it, and delete idea.json.

// Not utility classes: the preview misses those of a file that arrives while it compiles for the first time.
const styles = `
.first-page { display: flex; flex-direction: column; min-height: 100dvh; overflow-wrap: anywhere;
  background: light-dark(#faf1e1, #0b2126); color: light-dark(#123c42, #faf1e1); }
.first-page header { display: flex; flex-wrap: wrap; align-items: baseline; justify-content: space-between;
  gap: 0.25rem 2rem; padding: 2rem 7vw 0; }
.first-page header p:first-child { font-size: 1.25rem; font-weight: 600; letter-spacing: -0.025em; }
.first-page header p:last-child { opacity: 0.8; }
.first-page main { display: flex; flex: 1; align-items: center; padding: 3rem 7vw 1rem; }
.first-page h1 { max-width: 64rem; font-weight: 600; letter-spacing: -0.025em; white-space: pre-line; text-wrap: balance; }
.first-page h1::first-letter { text-transform: uppercase; }
.first-page svg { width: 100%; height: max(13rem, 23.7vw); margin-bottom: -1px; }
.first-page g { transform-origin: 1010px 250px; rotate: -3deg; transition: rotate 0.7s; }
.first-page g:hover { rotate: 3deg; }
.first-page footer { padding: 0.5rem 7vw 2rem; line-height: 1.625; background: #123c42; color: #d5e6e0; }
`;

/** The fewer the words, the larger they stand. A Chinese character takes the room of two letters. */
function sizeOf(words: string) {
  const room = words.replace(/\p{Script=Han}/gu, "xx").length;
  if (room <= 70) return { fontSize: "clamp(2.25rem, 5.8vw, 4.75rem)", lineHeight: 1.12 };
  if (room <= 180) return { fontSize: "clamp(1.6rem, 3.6vw, 3rem)", lineHeight: 1.2 };
  return { fontSize: "clamp(1.15rem, 2vw, 1.6rem)", lineHeight: 1.45 };
}

/** A boat sets out at sunrise. On a narrow screen the left of the picture is cut off. */
function Sea() {
  return (
    <svg viewBox="0 0 1440 340" preserveAspectRatio="xMaxYMax slice" aria-hidden="true">
      <circle cx="1130" cy="190" r="186" fill="#f0a35e" opacity="0.14" />
      <circle cx="1130" cy="190" r="146" fill="#f0a35e" opacity="0.24" />
      <circle cx="1130" cy="190" r="108" fill="#ee8a4c" />
      <path d="M0 222c180-34 300 22 500 0s320-32 520-4 300 8 420-10v132H0z" fill="#8fbdb4" />
      <g>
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
    <div lang={idea.language} className="first-page">
      <style>{styles}</style>
      <header>
        <p>{text["app.title"]}</p>
        <p>{idea.heading}</p>
      </header>
      <main>
        <h1 data-testid="idea" style={sizeOf(idea.words)}>
          {idea.words}
        </h1>
      </main>
      <Sea />
      <footer>{idea.note}</footer>
    </div>
  );
}
