import { Platform } from "react-native";

/** The languages of this app, and the one shown to everybody else. */
export const LANGUAGES = __APP_LANGUAGES__ as const;
export const DEFAULT_LANGUAGE = "__APP_DEFAULT_LANGUAGE__";

export type Language = (typeof LANGUAGES)[number];

const en = {
  "app.title": "__APP_NAME__",
  "today.of": "of {goal} glasses",
  "today.start": "A good day starts with a glass of water.",
  "today.left": "{left} more to go. Keep sipping.",
  "today.done": "Goal reached. Well done!",
  "glass.add": "Add a glass",
  "glass.number": "Glass {number}",
  "glass.remove": "Remove",
  "list.title": "Today’s glasses",
  "list.empty": "Nothing yet. The time of each glass will appear here.",
  "storage.where": "Kept on this device only.",
  "storage.failed": "That couldn’t be saved. The storage may be full.",
};

export type Texts = typeof en;

const zh: Texts = {
  "app.title": "__APP_NAME__",
  "today.of": "目标 {goal} 杯",
  "today.start": "今天，从一杯水开始。",
  "today.left": "还差 {left} 杯，慢慢喝。",
  "today.done": "今天的目标完成啦！",
  "glass.add": "喝一杯",
  "glass.number": "第 {number} 杯",
  "glass.remove": "删除",
  "list.title": "今天的记录",
  "list.empty": "还没有记录。每一杯的时间都会列在这里。",
  "storage.where": "记录只保存在这台设备上。",
  "storage.failed": "没能保存，存储空间可能已满。",
};

const id: Texts = {
  "app.title": "__APP_NAME__",
  "today.of": "dari {goal} gelas",
  "today.start": "Awali hari dengan segelas air.",
  "today.left": "Tinggal {left} gelas lagi. Semangat!",
  "today.done": "Target tercapai. Hebat!",
  "glass.add": "Tambah segelas",
  "glass.number": "Gelas ke-{number}",
  "glass.remove": "Hapus",
  "list.title": "Catatan hari ini",
  "list.empty": "Belum ada. Waktu tiap gelas akan muncul di sini.",
  "storage.where": "Hanya tersimpan di perangkat ini.",
  "storage.failed": "Gagal menyimpan. Mungkin penyimpanan penuh.",
};

/** What the person asks for: in a browser their earlier choice, then the languages of the device. */
function wishes(): (string | null | undefined)[] {
  if (Platform.OS !== "web") return [Intl.DateTimeFormat().resolvedOptions().locale];
  const chosen = /(?:^|; )lang=([^;]+)/.exec(document.cookie)?.[1];
  return [localStorage.getItem("app.locale"), chosen, ...navigator.languages];
}

function pickLanguage(): Language {
  for (const wish of wishes()) {
    const spoken = LANGUAGES.find((language) => language === wish?.toLowerCase().split("-")[0]);
    if (spoken) return spoken;
  }
  return DEFAULT_LANGUAGE;
}

export const language = pickLanguage();

/** The texts of the app, such as `text["app.title"]`. */
export const text: Texts = { zh, en, id }[language];

/** A text with its gaps filled, such as `fill("today.left", { left: 3 })`. */
export function fill(key: keyof Texts, values: Record<string, number | string>): string {
  return text[key].replace(/\{(\w+)\}/g, (gap, name: string) => String(values[name] ?? gap));
}
