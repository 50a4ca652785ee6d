/**
 * Holds the wording of the fruit game in three languages under shared keys. The English entries
 * define which keys exist, and the other two are checked against them. The `tune.` keys are the
 * labels named in `tune.ts`, so renaming one means changing both places.
 */
const en = {
  "app.title": "__APP_NAME__",
  "app.description":
    "Drop tropical fruits into columns; matching ones touching merge into bigger fruit, all the way to durian",
  "language.choose": "Language",
  "game.title": "Fruit merge",
  "game.how":
    "Tap a column to drop a fruit. Two alike become a bigger one. Stay below the line and reach the durian!",
  "game.keys": "← → to aim, Space to drop",
  "game.start": "Tap to play",
  "game.again": "Play again",
  "game.best": "Best",
  "game.record": "New best!",
  "game.sound": "Sound",
  "game.next": "Next",
  "game.chain": "Chain ×{n}",
  "game.durian": "Durian!",
  "tune.fall": "Falling speed",
  "tune.kinds": "Kinds of fruit at the start",
  "tune.harder": "Drops until one more kind",
};

/**
 * Derived from the English entries, so a key added there fails to compile until the other
 * languages have it. Values are plain strings, so the wording itself is not checked.
 */
export type Texts = typeof en;

/**
 * `{n}` has to stay in the chain text as it is: `cheer` replaces its first occurrence with the
 * length of the chain.
 */
const zh: Texts = {
  "app.title": "__APP_NAME__",
  "app.description": "点一列放下热带水果，相同的挨在一起就合成更大的，一路合到榴莲",
  "language.choose": "语言",
  "game.title": "水果合成",
  "game.how": "点一列放下水果，相同的挨在一起就合成更大的。别超过线，一路合到榴莲！",
  "game.keys": "← → 选列，空格放下",
  "game.start": "点一下开始",
  "game.again": "再来一局",
  "game.best": "最高分",
  "game.record": "新纪录！",
  "game.sound": "声音",
  "game.next": "下一个",
  "game.chain": "连锁 ×{n}",
  "game.durian": "榴莲！",
  "tune.fall": "下落速度",
  "tune.kinds": "开局水果种类",
  "tune.harder": "每几次多一种水果",
};

const id: Texts = {
  "app.title": "__APP_NAME__",
  "app.description":
    "Jatuhkan buah tropis ke kolom; buah yang sama dan bersentuhan bergabung jadi lebih besar, sampai durian",
  "language.choose": "Bahasa",
  "game.title": "Gabung buah",
  "game.how":
    "Ketuk kolom untuk menjatuhkan buah. Dua yang sama jadi lebih besar. Jangan lewati garis, raih durian!",
  "game.keys": "← → untuk membidik, Spasi untuk menjatuhkan",
  "game.start": "Ketuk untuk main",
  "game.again": "Main lagi",
  "game.best": "Terbaik",
  "game.record": "Rekor baru!",
  "game.sound": "Suara",
  "game.next": "Berikutnya",
  "game.chain": "Beruntun ×{n}",
  "game.durian": "Durian!",
  "tune.fall": "Kecepatan jatuh",
  "tune.kinds": "Jenis buah di awal",
  "tune.harder": "Giliran hingga jenis bertambah",
};

/**
 * The property names double as language codes.
 */
export const dictionaries = { zh, en, id };
