"use client";

import { game } from "@/game/game";
import { GameStage } from "@/game/kit/game-stage";
import { useTexts } from "@/i18n/client";

const look = {
  around: "linear-gradient(#35205c, #1f1733)",
  card: "#fff3df",
  ink: "#35205c",
  button: "#d9402f",
};

/**
 * The texts are fetched while rendering, as a hook must be, and handed down together with the
 * fixed colours.
 */
export default function HomePage() {
  return <GameStage game={game} text={useTexts()} look={look} />;
}
