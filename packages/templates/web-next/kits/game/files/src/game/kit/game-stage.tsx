"use client";

import { useEffect, useState } from "react";
import { LanguageSwitch } from "@/components/language-switch";
import { GameCanvas, useGameState } from "./game-canvas";
import { recall, remember } from "./remembered";
import { switchSound } from "./sound";
import type { Game } from "./tova-game";

/**
 * Names the texts a caller must supply, so a missing one fails the type check.
 */
type Words = Record<
  `game.${"title" | "how" | "keys" | "start" | "again" | "best" | "record" | "sound"}`,
  string
>;

export interface StageLook {
  /** A CSS background for what the game leaves free of the screen. */
  around: string;
  /**
   * Used as a CSS background, so a gradient works too.
   */
  card: string;
  ink: string;
  /**
   * Serves as the background of the start label and as the text colour of the best score, so it
   * must be a plain colour, not a gradient.
   */
  button: string;
}

interface Props {
  game: Game;
  text: Words;
  look: StageLook;
}

/** A whole screen for a game: its score, a sound switch, and a card before and after each round. */
export function GameStage({ game, text, look }: Props) {
  const { scene, score } = useGameState();
  // Width over height, so 360 by 640 gives 0.5625. On a screen of 1000 by 800 the frame is the
  // smaller of 1000 and 56.25% of 800, so 450 wide and 800 high.
  const shape = game.width / game.height;
  // Keying the card by scene mounts it anew when the scene changes, which lets its entry
  // transition run. SoundSwitch stands outside that choice and keeps its state from round to
  // round.
  return (
    <main
      className="fixed inset-0 grid place-items-center [container-type:size]"
      style={{ background: look.around }}
    >
      <div className="@container" style={{ width: `min(100cqw, ${100 * shape}cqh)`, aspectRatio: shape }}>
        <GameCanvas game={game}>
          {/* One em is 16 points of a game that is 360 wide, on every screen. */}
          <div className="relative size-full text-center text-[4.44cqw] text-white">
            {scene === "play" ? <Score score={score} /> : <Card key={scene} text={text} look={look} />}
            <SoundSwitch name={text["game.sound"]} />
          </div>
        </GameCanvas>
      </div>
    </main>
  );
}

function Score({ score }: { score: number }) {
  // The key makes each new score a new element, so its starting scale applies again and the number
  // pops.
  return (
    <p
      key={score}
      className="pt-[0.3em] text-[2.4em] leading-tight font-bold tabular-nums transition-transform duration-200 [text-shadow:0_0.06em_0_#0006] motion-safe:starting:scale-120"
    >
      {score}
    </p>
  );
}

/**
 * Shown in every scene but "play". The start label is a plain paragraph without a handler:
 * GameCanvas lets touches on it through to the canvas. Only the language switch takes pointer
 * events back.
 */
function Card({ text, look }: Omit<Props, "game">) {
  const { scene, score, best, isRecord } = useGameState();
  const isOver = scene === "over";
  // After a round the card waits half a second, invisible, before it fades in. A best score of 0
  // is not shown, and a new record replaces the number with a text.
  return (
    <>
      <section
        className={`absolute inset-x-[1.9em] top-[5em] rounded-[1.6em] px-[1.3em] py-[1.4em] shadow-[0_0.4em_0_#0003,0_1.2em_2.5em_#0004] transition duration-300 ${isOver ? "delay-500 starting:scale-90 starting:opacity-0" : ""}`}
        style={{ background: look.card, color: look.ink }}
      >
        <h1
          className={`leading-[1.05] font-bold tracking-tight text-balance ${isOver ? "text-[1.1em]" : "text-[2.1em]"}`}
        >
          {text["game.title"]}
        </h1>
        {isOver ? (
          <p className="text-[4em] leading-tight font-bold tabular-nums">{score}</p>
        ) : (
          <p className="mt-[0.7em] text-[0.95em] leading-snug text-balance">{text["game.how"]}</p>
        )}
        {best > 0 && (
          <p className="mt-[0.4em] font-bold" style={{ color: look.button }}>
            {isRecord ? text["game.record"] : `${text["game.best"]} ${best}`}
          </p>
        )}
        <p
          className="mt-[1em] rounded-full py-[0.7em] text-[1.1em] font-bold text-white shadow-[inset_0_-0.22em_0_#0003]"
          style={{ background: look.button }}
        >
          {text[isOver ? "game.again" : "game.start"]}
        </p>
        <p className="mt-[1em] text-[0.78em] opacity-75 pointer-coarse:hidden">{text["game.keys"]}</p>
      </section>
      <div className="pointer-events-auto absolute bottom-[0.9em] left-1/2 -translate-x-1/2 rounded-full bg-paper p-0.5 whitespace-nowrap empty:hidden">
        <LanguageSwitch />
      </div>
    </>
  );
}

function SoundSwitch({ name }: { name: string }) {
  // Starts as on for the server and the first client render alike, so the markup matches; the
  // effect then applies what was remembered.
  const [isOn, setOn] = useState(true);
  useEffect(() => setOn(!recall("game.muted")), []);
  useEffect(() => switchSound(isOn), [isOn]);
  // Keys pressed while a button has focus are skipped by listenToKeys, hence the guard on the
  // mouse press below.
  return (
    <button
      type="button"
      aria-label={name}
      aria-pressed={isOn}
      // A click must not take the keys away from the game.
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => {
        // Here isOn is still the value before the click, which equals the new muted state: turning
        // sound off stores 1, turning it on stores 0.
        remember("game.muted", Number(isOn));
        setOn(!isOn);
      }}
      className="pointer-events-auto absolute top-[0.9em] right-[0.9em] size-[2.6em] cursor-pointer rounded-full bg-black/25 p-[0.65em]"
    >
      <svg
        viewBox="0 0 24 24"
        fill="none"
        stroke="currentColor"
        strokeWidth="2"
        strokeLinecap="round"
        strokeLinejoin="round"
        aria-hidden="true"
      >
        <path d="M3 9.5v5h3.5L11 18.5v-13L6.5 9.5z" fill="currentColor" />
        <path d={isOn ? "M15 9q2.4 3 0 6M18.5 6q4.6 6 0 12" : "M16 9l6 6m0-6l-6 6"} />
      </svg>
    </button>
  );
}
