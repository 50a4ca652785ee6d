/**
 * Holds the words of the drum game in three languages, with English setting the keys for the
 * others. Some keys are used directly by the rules: miss() takes "game.early" or "game.late" as
 * its reason and looks the text up with it. The descriptions speak of 3 misses, which is the
 * starting value of tune.lives, so the two should change together.
 */
const en = {
  "app.title": "__APP_NAME__",
  "app.description":
    "Tap when the pointer hits the glowing zone to beat the kendang; combos multiply, it speeds up, 3 misses and you are out",
  "language.choose": "Language",
  "game.title": "Drum beat",
  "game.how":
    "Tap when the pointer is in the glowing zone. Combos multiply your points; too many misses and you are out.",
  "game.keys": "Space to beat the drum",
  "game.start": "Tap to play",
  "game.again": "Play again",
  "game.best": "Best",
  "game.record": "New best!",
  "game.sound": "Sound",
  "game.perfect": "Perfect!",
  "game.early": "Too early",
  "game.late": "Too late",
  "game.warmUp": "Warm-up: misses are free",
  "game.combo": "Combo {n}",
  "tune.speed": "Speed",
  "tune.zone": "Size of the zone",
  "tune.lives": "Misses until out",
};

/**
 * The keys are exact while the values are plain strings, so code can only ask for a text that
 * exists in each language.
 */
export type Texts = typeof en;

/**
 * The combo text needs its {n}: draw() replaces the first one with the number, and a second would
 * stay as it is.
 */
const zh: Texts = {
  "app.title": "__APP_NAME__",
  "app.description": "指针走到亮区时点屏幕敲手鼓，连击加倍，越来越快，没打中 3 次就结束",
  "language.choose": "语言",
  "game.title": "敲手鼓",
  "game.how": "指针走到亮区时点屏幕。连击分数加倍，失误用完就结束。",
  "game.keys": "空格敲鼓",
  "game.start": "点一下开始",
  "game.again": "再来一局",
  "game.best": "最高分",
  "game.record": "新纪录！",
  "game.sound": "声音",
  "game.perfect": "完美！",
  "game.early": "早了",
  "game.late": "晚了",
  "game.warmUp": "热身：打不中也没关系",
  "game.combo": "连击 {n}",
  "tune.speed": "速度",
  "tune.zone": "亮区大小",
  "tune.lives": "可失误次数",
};

/**
 * The warm-up text promises free misses, which holds because miss() returns before it counts one.
 */
const id: Texts = {
  "app.title": "__APP_NAME__",
  "app.description":
    "Ketuk saat penunjuk masuk area menyala untuk menabuh kendang; kombo melipatgandakan skor, makin cepat, meleset 3 kali selesai",
  "language.choose": "Bahasa",
  "game.title": "Tabuh kendang",
  "game.how":
    "Ketuk saat penunjuk masuk area menyala. Kombo melipatgandakan skor; terlalu sering meleset, selesai.",
  "game.keys": "Spasi untuk menabuh",
  "game.start": "Ketuk untuk main",
  "game.again": "Main lagi",
  "game.best": "Terbaik",
  "game.record": "Rekor baru!",
  "game.sound": "Suara",
  "game.perfect": "Sempurna!",
  "game.early": "Terlalu cepat",
  "game.late": "Terlambat",
  "game.warmUp": "Pemanasan: boleh meleset",
  "game.combo": "Kombo {n}",
  "tune.speed": "Kecepatan",
  "tune.zone": "Lebar area",
  "tune.lives": "Batas meleset",
};

/**
 * Texts are looked up here by language code.
 */
export const dictionaries = { zh, en, id };
