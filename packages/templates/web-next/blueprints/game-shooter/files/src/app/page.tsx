"use client";

import { game } from "@/game/game";
import { GameStage } from "@/game/kit/game-stage";
import { useTexts } from "@/i18n/client";

const look = {
  around: "linear-gradient(#15423a, #256a58)",
  card: "#fbf9e2",
  ink: "#1d4631",
  button: "#c8451f",
};

/**
 * Only the colours above are fixed here; the texts are looked up on each render through the hook.
 */
export default function HomePage() {
  return <GameStage game={game} text={useTexts()} look={look} />;
}
