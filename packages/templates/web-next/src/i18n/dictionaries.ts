const en = {
  "app.title": "__APP_NAME__",
  "app.description": "Something new is being made here.",
  "language.choose": "Language",
  "home.lead": "This page is yours to fill.",
  "home.next": "Say in the chat what it should become, and watch it take shape here.",
};

export type Texts = typeof en;

const zh: Texts = {
  "app.title": "__APP_NAME__",
  "app.description": "这里正在诞生新的东西。",
  "language.choose": "语言",
  "home.lead": "这一页，等你来写。",
  "home.next": "在对话里说说你想要什么，它会在这里慢慢成形。",
};

const id: Texts = {
  "app.title": "__APP_NAME__",
  "app.description": "Sesuatu yang baru sedang dibuat di sini.",
  "language.choose": "Bahasa",
  "home.lead": "Halaman ini menunggu idemu.",
  "home.next": "Ceritakan di obrolan apa yang kamu inginkan, lalu lihat hasilnya terbentuk di sini.",
};

export const dictionaries = { zh, en, id };
