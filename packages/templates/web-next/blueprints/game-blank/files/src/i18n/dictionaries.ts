const en = {
  "app.title": "__APP_NAME__",
  "app.description": "A new game is being made here.",
  "language.choose": "Language",
  "game.start": "Tap to play",
  "game.again": "Tap to play again",
  "game.next": "The stage is yours. Say in the chat what game this should become.",
  "tune.speed": "Speed",
  "tune.size": "Size",
  "tune.time": "Time",
};

export type Texts = typeof en;

const zh: Texts = {
  "app.title": "__APP_NAME__",
  "app.description": "这里正在诞生一款新游戏。",
  "language.choose": "语言",
  "game.start": "点一下开始",
  "game.again": "点一下再来一局",
  "game.next": "舞台已经搭好。在对话里说说，你想做一款什么游戏。",
  "tune.speed": "速度",
  "tune.size": "大小",
  "tune.time": "时间",
};

const id: Texts = {
  "app.title": "__APP_NAME__",
  "app.description": "Sebuah game baru sedang dibuat di sini.",
  "language.choose": "Bahasa",
  "game.start": "Ketuk untuk main",
  "game.again": "Ketuk untuk main lagi",
  "game.next": "Panggungnya sudah siap. Ceritakan di obrolan, game apa yang ingin kamu buat.",
  "tune.speed": "Kecepatan",
  "tune.size": "Ukuran",
  "tune.time": "Waktu",
};

export const dictionaries = { zh, en, id };
