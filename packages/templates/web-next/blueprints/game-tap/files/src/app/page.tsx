"use client";

import { game } from "@/game/game";
import { GameStage } from "@/game/kit/game-stage";
import { useTexts } from "@/i18n/client";

/**
 * Kept outside the component, so that each render hands the stage the same object.
 */
const look = {
  around: "linear-gradient(#1c0d26 5%, #3d142a, #220b16 95%)",
  card: "#fdeccb",
  ink: "#40141f",
  button: "#b8321f",
};

export default function HomePage() {
  // The texts come from a hook, so it must run on each render.
  return <GameStage game={game} text={useTexts()} look={look} />;
}
