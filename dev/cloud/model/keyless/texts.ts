import type { Spoken } from '../../http/language.ts';

const en = {
  connect:
    'To connect a model, put its key into the environment variable `DEEPSEEK_API_KEY` of your computer (not into this chat) and start Tova again. Your product and this conversation stay as they are.',
  tellMe:
    'No model is connected yet, so these answers come from a script. Describe your idea in a sentence, and I’ll put it on a first page to show you how Tova works.',
  draft:
    'No model is connected yet, so I can’t understand or build your idea. I can show you how Tova works: say yes to this brief, and I’ll put your words on a ready-made first page. To use other words, write your idea again.',
  waiting:
    'No model is connected, so I can only follow a script. Nothing has changed. Say “yes” for the first page, or write your idea again.',
  writing: 'Putting your words on the page.',
  built:
    'Your words are on a first page. It is a ready-made page, not the product you described: no model is connected yet.',
  builtGame:
    'Your words now fall from the sky of a small ready-made game: catch them with the boat. It is not the game you described: no model is connected yet.',
  leftAlone:
    'No model is connected yet, so I can’t work on your request. This project already has content, and I left all of it as it is.',
  opens: 'I started the preview, and it opened without errors.',
  doesNotOpen: 'The preview did not open cleanly, and without a model I can’t find out why.',
  notWritten:
    'The files could not all be saved, so the first page is not ready. No model is connected that could look into it.',
  cannotRepair: 'The automatic check found a problem. No model is connected, so it is not repaired.',
  cannotDo: 'I heard you, but no model is connected yet, so I can’t answer this or work on it.',
  brief: {
    audience: 'Still open',
    flow: 'Open it and see your idea in your own words',
    mustHave: ['A first page with your words'],
    monetization: 'Still open',
    login: 'Still open',
    notes: 'Written without a model. The first page only stands in for the real product.',
  },
  gameBrief: {
    genre: 'A ready-made catching game, until yours is built',
    controls: 'Drag, or the arrow keys',
    session: '30 seconds',
    references: [] as string[],
  },
  page: {
    language: 'en',
    heading: 'It begins with an idea',
    note: 'A ready-made first page. Connect a model, and Tova builds the real thing here.',
    start: 'Tap and catch your words',
    again: 'Tap to play again',
  },
};

export type Texts = typeof en;

const zh: Texts = {
  connect:
    '接入模型的方法：把模型密钥填进电脑的环境变量 `DEEPSEEK_API_KEY`（不要发在对话里），再重新启动澄舟。你的产品和对话都会原样保留。',
  tellMe:
    '现在还没有接入模型，这些回答来自脚本。用一句话说说你的想法，我把它放到第一页上，带你看看澄舟怎么工作。',
  draft:
    '现在还没有接入模型，我没法理解你的想法，也做不出它。不过可以带你走一遍流程：确认这份简报，我就把你的原话放到一个现成的页面上。想换个说法，重新写一遍想法就行。',
  waiting: '还没有接入模型，我只能按脚本回答，什么都没有改。回复「好」就做第一页，也可以重新写一遍想法。',
  writing: '正在把你的话放到页面上。',
  built: '你的话已经放在第一页上了。这是一个现成的页面，还不是你描述的产品：现在还没有接入模型。',
  builtGame:
    '你的话会从一个现成小游戏的夜空里落下来，用小船接住它们。这还不是你描述的游戏：现在还没有接入模型。',
  leftAlone: '现在还没有接入模型，没法按你的要求动手。这个项目已经有内容了，我一点都没有改。',
  opens: '预览已经启动，打开时没有报错。',
  doesNotOpen: '预览没能正常打开；没有模型，我查不出原因。',
  notWritten: '有文件没能保存，第一页还没做好。现在没有接入模型，查不了原因。',
  cannotRepair: '自动检查发现了问题。现在没有接入模型，所以还没有修好。',
  cannotDo: '我听到了，但现在还没有接入模型，没法回答，也没法动手做。',
  brief: {
    audience: '待定',
    flow: '打开就能看到你用自己的话写下的想法',
    mustHave: ['写着你原话的第一页'],
    monetization: '待定',
    login: '待定',
    notes: '这份简报没有经过模型。第一页只是先替真正的产品占个位置。',
  },
  gameBrief: {
    genre: '现成的接物小游戏，先替你的游戏占位',
    controls: '拖动，或用方向键',
    session: '30 秒',
    references: [],
  },
  page: {
    language: 'zh',
    heading: '一切从一个想法开始',
    note: '这是现成的第一页。接入模型后，澄舟会在这里做出真正的产品。',
    start: '点一下，接住你的话',
    again: '点一下再来一局',
  },
};

const id: Texts = {
  connect:
    'Untuk menghubungkan model, isi kuncinya di variabel lingkungan `DEEPSEEK_API_KEY` komputermu (bukan di obrolan ini), lalu mulai ulang Tova. Produk dan percakapan ini tetap seperti adanya.',
  tellMe:
    'Belum ada model yang terhubung, jadi jawaban ini berasal dari skrip. Ceritakan idemu dalam satu kalimat, dan saya taruh di halaman pertama untuk menunjukkan cara kerja Tova.',
  draft:
    'Belum ada model yang terhubung, jadi saya belum bisa memahami atau membuat idemu. Saya bisa menunjukkan cara kerja Tova: setujui ringkasan ini, dan kata-katamu saya taruh di halaman pertama yang sudah jadi. Tulis ulang idemu untuk memakai kata-kata lain.',
  waiting:
    'Belum ada model yang terhubung, jadi saya hanya mengikuti skrip. Tidak ada yang berubah. Jawab “ya” untuk halaman pertama, atau tulis ulang idemu.',
  writing: 'Menaruh kata-katamu di halaman.',
  built:
    'Kata-katamu sudah ada di halaman pertama. Ini halaman siap pakai, belum produk yang kamu ceritakan: belum ada model yang terhubung.',
  builtGame:
    'Kata-katamu kini jatuh dari langit sebuah game mini siap pakai: tangkap dengan perahu. Ini belum game yang kamu ceritakan: belum ada model yang terhubung.',
  leftAlone:
    'Belum ada model yang terhubung, jadi saya belum bisa mengerjakan permintaanmu. Proyek ini sudah berisi, dan semuanya saya biarkan seperti adanya.',
  opens: 'Pratinjau sudah saya jalankan dan terbuka tanpa error.',
  doesNotOpen: 'Pratinjau tidak terbuka dengan baik, dan tanpa model saya tidak bisa mencari sebabnya.',
  notWritten:
    'Ada file yang gagal disimpan, jadi halaman pertama belum siap. Belum ada model yang terhubung untuk memeriksanya.',
  cannotRepair:
    'Pemeriksaan otomatis menemukan masalah. Belum ada model yang terhubung, jadi masalah itu belum diperbaiki.',
  cannotDo:
    'Saya mendengarmu, tetapi belum ada model yang terhubung, jadi saya belum bisa menjawab atau mengerjakannya.',
  brief: {
    audience: 'Belum ditentukan',
    flow: 'Buka dan lihat idemu dalam kata-katamu sendiri',
    mustHave: ['Halaman pertama berisi kata-katamu'],
    monetization: 'Belum ditentukan',
    login: 'Belum ditentukan',
    notes: 'Ditulis tanpa model. Halaman pertama hanya pengganti sementara produk yang sebenarnya.',
  },
  gameBrief: {
    genre: 'Game tangkap siap pakai, sampai game-mu dibuat',
    controls: 'Geser, atau tombol panah',
    session: '30 detik',
    references: [],
  },
  page: {
    language: 'id',
    heading: 'Semua berawal dari ide',
    note: 'Halaman pertama siap pakai. Hubungkan model, dan Tova membuat produk aslinya di sini.',
    start: 'Ketuk dan tangkap kata-katamu',
    again: 'Ketuk untuk main lagi',
  },
};

/** All that is said without a model. */
export const texts: Record<Spoken, Texts> = { zh, en, id };
