/**
 * Holds the words of the game in three languages under one set of keys. The English object fixes
 * the keys, and the other two are checked against its type. The keys that start with "tune." are
 * the labels that tune.ts names, so renaming one means changing both places.
 */
const en = {
  "app.title": "__APP_NAME__",
  "app.description":
    "Drag a dragonfly that fires dewdrops on its own, shoot down waves of pests, grab golden rice for a triple shot",
  "language.choose": "Language",
  "game.title": "Rice field guard",
  "game.how": "Drag the dragonfly: it fires dewdrops on its own. Golden rice gives a triple shot!",
  "game.keys": "Arrows to fly",
  "game.start": "Tap to play",
  "game.again": "Play again",
  "game.best": "Best",
  "game.record": "New best!",
  "game.sound": "Sound",
  "game.wave": "Wave {n}",
  "game.triple": "Triple shot!",
  "tune.speed": "Speed of the pests",
  "tune.shots": "Shots a second",
  "tune.triple": "Triple shot (seconds)",
  "tune.lives": "Lives",
};

/**
 * typeof keeps the keys but widens each text to string, so a translation may say anything but must
 * have every key.
 */
export type Texts = typeof en;

/**
 * A key left out here, or one that English lacks, fails the type check. The {n} has to stay in the
 * wave text, wherever the grammar puts it.
 */
const zh: Texts = {
  "app.title": "__APP_NAME__",
  "app.description": "拖动蜻蜓自动发射露珠，打掉一波波飞来的害虫，吃金稻穗变三连发",
  "language.choose": "语言",
  "game.title": "守护稻田",
  "game.how": "拖动蜻蜓，它会自动发射露珠。吃到金稻穗变三连发！",
  "game.keys": "方向键飞行",
  "game.start": "点一下开始",
  "game.again": "再来一局",
  "game.best": "最高分",
  "game.record": "新纪录！",
  "game.sound": "声音",
  "game.wave": "第 {n} 波",
  "game.triple": "三连发！",
  "tune.speed": "害虫速度",
  "tune.shots": "每秒发射数",
  "tune.triple": "三连发时长（秒）",
  "tune.lives": "生命",
};

/**
 * Same contract as the Chinese texts: a new English key needs a line here too.
 */
const id: Texts = {
  "app.title": "__APP_NAME__",
  "app.description":
    "Geser capung yang menembakkan embun sendiri, basmi gelombang hama, ambil padi emas untuk tembakan tiga arah",
  "language.choose": "Bahasa",
  "game.title": "Jaga sawah",
  "game.how": "Geser capung, ia menembakkan embun sendiri. Padi emas memberi tembakan tiga arah!",
  "game.keys": "Panah untuk terbang",
  "game.start": "Ketuk untuk main",
  "game.again": "Main lagi",
  "game.best": "Terbaik",
  "game.record": "Rekor baru!",
  "game.sound": "Suara",
  "game.wave": "Gelombang {n}",
  "game.triple": "Tembakan tiga arah!",
  "tune.speed": "Kecepatan hama",
  "tune.shots": "Tembakan per detik",
  "tune.triple": "Tembakan tiga arah (detik)",
  "tune.lives": "Nyawa",
};

/**
 * Each language is found under its code.
 */
export const dictionaries = { zh, en, id };
