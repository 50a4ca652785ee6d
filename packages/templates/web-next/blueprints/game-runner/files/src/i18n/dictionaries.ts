/**
 * Holds the wording of the runner in three languages, with the English entries setting the keys
 * for the others. `crash` looks up `game.ouch`, and the `tune.` keys match the labels in
 * `tune.ts`, so a renamed key has to change there as well.
 */
const en = {
  "app.title": "__APP_NAME__",
  "app.description":
    "Ride a motorbike through Jakarta streets, tap to jump potholes and grab satay for points",
  "language.choose": "Language",
  "game.title": "Moto runner",
  "game.how": "Tap to jump the potholes, tap again to fly higher. Grab the satay!",
  "game.keys": "Space or ↑ to jump",
  "game.start": "Tap to play",
  "game.again": "Play again",
  "game.best": "Best",
  "game.record": "New best!",
  "game.sound": "Sound",
  "game.ouch": "Ouch!",
  "tune.speed": "Speed",
  "tune.jump": "Jump strength",
  "tune.gap": "Room between potholes",
  "tune.lives": "Lives",
};

/**
 * Ties the translations to the English keys: one that is missing or misspelt in another language
 * stops the build at the type check.
 */
export type Texts = typeof en;

/**
 * The annotation checks the keys right here, at the language that lacks one, rather than where the
 * text is used.
 */
const zh: Texts = {
  "app.title": "__APP_NAME__",
  "app.description": "骑摩托车穿过雅加达街道，点屏幕跳过坑洼、吃到沙爹加分",
  "language.choose": "语言",
  "game.title": "摩托跑酷",
  "game.how": "点屏幕跳过坑洼，空中再点一下跳得更高。别错过沙爹！",
  "game.keys": "空格或 ↑ 跳跃",
  "game.start": "点一下开始",
  "game.again": "再来一局",
  "game.best": "最高分",
  "game.record": "新纪录！",
  "game.sound": "声音",
  "game.ouch": "哎哟！",
  "tune.speed": "速度",
  "tune.jump": "跳跃力度",
  "tune.gap": "坑洼间距",
  "tune.lives": "生命",
};

const id: Texts = {
  "app.title": "__APP_NAME__",
  "app.description":
    "Naik motor melintasi jalanan Jakarta, ketuk layar untuk melompati lubang dan ambil sate untuk poin",
  "language.choose": "Bahasa",
  "game.title": "Lari motor",
  "game.how": "Ketuk untuk melompati lubang, ketuk lagi agar lebih tinggi. Ambil satenya!",
  "game.keys": "Spasi atau ↑ untuk melompat",
  "game.start": "Ketuk untuk main",
  "game.again": "Main lagi",
  "game.best": "Terbaik",
  "game.record": "Rekor baru!",
  "game.sound": "Suara",
  "game.ouch": "Aduh!",
  "tune.speed": "Kecepatan",
  "tune.jump": "Kekuatan lompat",
  "tune.gap": "Jarak antarlubang",
  "tune.lives": "Nyawa",
};

/**
 * A new language needs its own object of type `Texts` and an entry here under its code.
 */
export const dictionaries = { zh, en, id };
