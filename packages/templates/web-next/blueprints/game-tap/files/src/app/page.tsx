"use client";

import { game } from "@/game/game";
import { GameStage } from "@/game/kit/game-stage";
import { useTexts } from "@/i18n/client";

const look = {
  around: "linear-gradient(#1c0d26, #33111c)",
  card: "#fdeccb",
  ink: "#40141f",
  button: "#b8321f",
};

export default function HomePage() {
  return <GameStage game={game} text={useTexts()} look={look} />;
}
