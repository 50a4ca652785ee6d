"use client";

import { type ReactNode, useEffect, useRef, useSyncExternalStore } from "react";
import { createTovaGame, type Game, type GameState, shownState, watchGame } from "./tova-game";

/** The scene, the score and the rest of what the game tells. */
export function useGameState(): GameState {
  return useSyncExternalStore(watchGame, shownState, shownState);
}

/** The game in the middle of its frame; what stands inside lies above it and lets touches through. */
export function GameCanvas({ game, children }: { game: Game; children?: ReactNode }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => (canvas.current ? createTovaGame(canvas.current, game) : undefined), [game]);
  return (
    <div className="relative grid size-full place-items-center overflow-hidden select-none">
      <canvas ref={canvas} className="absolute" />
      <div className="pointer-events-none absolute inset-0">{children}</div>
    </div>
  );
}
