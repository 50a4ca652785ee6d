const en = {
  "app.title": "__APP_NAME__",
  "app.description":
    "Drag the umbrella left and right to catch coconuts and dodge lightning, faster and faster",
  "language.choose": "Language",
  "game.title": "Coconut catch",
  "game.how": "Drag the umbrella to catch coconuts. Where the sky glows, lightning is coming!",
  "game.keys": "← → to move",
  "game.start": "Tap to play",
  "game.again": "Play again",
  "game.best": "Best",
  "game.record": "New best!",
  "game.sound": "Sound",
  "tune.speed": "Speed",
  "tune.umbrella": "Umbrella size",
  "tune.warning": "Lightning warning (seconds)",
  "tune.lives": "Lives",
};

export type Texts = typeof en;

const zh: Texts = {
  "app.title": "__APP_NAME__",
  "app.description": "左右拖动雨伞接住椰子、躲开雷电，越来越快",
  "language.choose": "语言",
  "game.title": "雨伞接椰子",
  "game.how": "拖动雨伞接住椰子。哪里发亮，哪里就要打雷！",
  "game.keys": "← → 移动",
  "game.start": "点一下开始",
  "game.again": "再来一局",
  "game.best": "最高分",
  "game.record": "新纪录！",
  "game.sound": "声音",
  "tune.speed": "速度",
  "tune.umbrella": "雨伞大小",
  "tune.warning": "雷电预警（秒）",
  "tune.lives": "生命",
};

const id: Texts = {
  "app.title": "__APP_NAME__",
  "app.description":
    "Geser payung ke kiri-kanan untuk menangkap kelapa dan menghindari petir, makin lama makin cepat",
  "language.choose": "Bahasa",
  "game.title": "Tangkap kelapa",
  "game.how": "Geser payung untuk menangkap kelapa. Kalau langit menyala, petir akan menyambar!",
  "game.keys": "← → untuk bergerak",
  "game.start": "Ketuk untuk main",
  "game.again": "Main lagi",
  "game.best": "Terbaik",
  "game.record": "Rekor baru!",
  "game.sound": "Suara",
  "tune.speed": "Kecepatan",
  "tune.umbrella": "Ukuran payung",
  "tune.warning": "Peringatan petir (detik)",
  "tune.lives": "Nyawa",
};

export const dictionaries = { zh, en, id };
