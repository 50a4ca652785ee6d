"use client";

import { LanguageSwitch } from "@/components/language-switch";
import { useTexts } from "@/i18n/client";
import { game } from "./game";
import { GameCanvas, useGameState } from "./kit/game-canvas";

/** The game with its score above, and between rounds a word on how to go on. */
export function GameScreen() {
  const { scene, score } = useGameState();
  const text = useTexts();
  return (
    <GameCanvas game={game}>
      {scene === "play" ? (
        <p className="pt-8 text-center text-5xl font-semibold tabular-nums">{score}</p>
      ) : (
        <div className="mx-auto flex h-full max-w-sm flex-col items-center px-8 pt-[16vh] text-center">
          <h1 className="text-4xl leading-tight font-semibold tracking-tight text-balance wrap-anywhere">
            {scene === "over" ? score : text["app.title"]}
          </h1>
          <p className="mt-4 text-lg">{text[scene === "over" ? "game.again" : "game.start"]}</p>
          <div className="pointer-events-auto mt-auto mb-4">
            <LanguageSwitch />
          </div>
          <p className=" pb-12 text-sm leading-relaxed text-balance text-soft">{text["game.next"]}</p>
        </div>
      )}
    </GameCanvas>
  );
}
