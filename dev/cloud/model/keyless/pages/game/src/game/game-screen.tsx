"use client";

import { useTexts } from "@/i18n/client";
import { game } from "./game";
import idea from "./idea.json";
import { GameCanvas, useGameState } from "./kit/game-canvas";

/** The game with its score above, and between rounds the idea that it is made of. */
export function GameScreen() {
  const { scene, score } = useGameState();
  const text = useTexts();
  const size = idea.words.length > 60 ? "text-xl/snug" : "text-4xl/tight";
  return (
    <GameCanvas game={game}>
      {scene === "play" ? (
        <p className="pt-8 text-center text-5xl font-semibold tabular-nums">{score}</p>
      ) : (
        <div
          lang={idea.language}
          className="mx-auto flex h-full max-w-md flex-col items-center px-8 pt-[11vh] text-center"
        >
          <p className="text-lg font-medium text-[#ffd9a0] wrap-anywhere">{text["app.title"]}</p>
          <h1
            className={`mt-4 font-semibold tracking-tight text-balance wrap-anywhere first-letter:uppercase ${scene === "over" ? "text-8xl" : size}`}
          >
            {scene === "over" ? score : idea.words}
          </h1>
          <p className="mt-8 rounded-full bg-[#faf1e1] px-6 py-3 font-semibold text-[#123c42]">
            {scene === "over" ? idea.again : idea.start}
          </p>
          <p className="mt-auto pb-3 text-xs text-balance text-[#d5e6e0]">{idea.note}</p>
        </div>
      )}
    </GameCanvas>
  );
}
