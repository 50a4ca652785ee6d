import { GameScreen } from "@/game/game-screen";

export default function HomePage() {
  return (
    <main className="fixed inset-0 bg-[radial-gradient(var(--color-line)_1px,transparent_1px)] bg-size-[24px_24px] bg-center">
      <GameScreen />
    </main>
  );
}
