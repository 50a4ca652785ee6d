"use client";

import { game } from "@/game/game";
import { GameStage } from "@/game/kit/game-stage";
import { useTexts } from "@/i18n/client";

const look = {
  around: "linear-gradient(#14453d, #0d302c)",
  card: "#fff6e0",
  ink: "#4a2618",
  button: "#c2472a",
};

export default function HomePage() {
  return <GameStage game={game} text={useTexts()} look={look} />;
}
