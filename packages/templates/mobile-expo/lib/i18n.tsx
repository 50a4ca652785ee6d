import { Platform } from "react-native";

/** The languages of this app, and the one shown to everybody else. */
export const LANGUAGES = __APP_LANGUAGES__ as const;
export const DEFAULT_LANGUAGE = "__APP_DEFAULT_LANGUAGE__";

export type Language = (typeof LANGUAGES)[number];

const en = {
  "app.title": "__APP_NAME__",
  "home.lead": "This app is yours to fill.",
  "home.next": "Say in the chat what it should become, and watch it take shape here.",
};

export type Texts = typeof en;

const zh: Texts = {
  "app.title": "__APP_NAME__",
  "home.lead": "这个应用，等你来填满。",
  "home.next": "在对话里说说你想要什么，它会在这里慢慢成形。",
};

const id: Texts = {
  "app.title": "__APP_NAME__",
  "home.lead": "Aplikasi ini menunggu idemu.",
  "home.next": "Ceritakan di obrolan apa yang kamu inginkan, lalu lihat hasilnya terbentuk di sini.",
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
