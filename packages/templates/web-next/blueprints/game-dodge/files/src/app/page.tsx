"use client";

import { game } from "@/game/game";
import { GameStage } from "@/game/kit/game-stage";
import { useTexts } from "@/i18n/client";

const look = {
  around: "linear-gradient(#14233a 8%, #2b566f, #c9a56f 94%)",
  card: "#fdf6e3",
  ink: "#16344a",
  button: "#d6405c",
};

export default function HomePage() {
  return <GameStage game={game} text={useTexts()} look={look} />;
}
