import { GameScreen } from "@/game/game-screen";

export default function HomePage() {
  return (
    <main className="fixed inset-0 overflow-hidden bg-[linear-gradient(#0b2126,#17474f_50%,#5c7f76_68%,#f0a35e_82%)] text-[#faf1e1]">
      <div className="absolute top-[68%] left-[56%] size-[24vh] rounded-full bg-[#ffd9a0] shadow-[0_0_0_4vh_#ffd9a026,0_0_0_9vh_#ffd9a014]" />
      <svg
        viewBox="0 0 400 100"
        preserveAspectRatio="none"
        aria-hidden="true"
        className="absolute bottom-0 h-[22%] w-full"
      >
        <path d="M0 8c70-14 120 8 200 2s130-12 200 0v90H0z" fill="#3f8583" />
        <path d="M0 34c80 12 130-12 210-4s120 10 190-2v72H0z" fill="#246265" />
        <path d="M0 56c70-12 140 6 210 2s130-12 190-2v44H0z" fill="#123c42" />
      </svg>
      <GameScreen />
    </main>
  );
}
