"use client";

import { game } from "@/game/game";
import { GameStage } from "@/game/kit/game-stage";
import { useTexts } from "@/i18n/client";

const look = {
  around: "linear-gradient(#e2571e 6%, #7a4a26 94%)",
  card: "#fffaea",
  ink: "#3d2c17",
  button: "#d1500f",
};

export default function HomePage() {
  return <GameStage game={game} text={useTexts()} look={look} />;
}
