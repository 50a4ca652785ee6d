/*
 * Answers a model call by fixed rules: the kind of the prompt picks the branch, and key words,
 * templates or cuts of the call's own text make the answer. The language is settled once at the
 * top and handed to the branches that write for a person. Structured results leave as JSON text,
 * others as plain text, and a review is refused with an error. A call without prompt data, or of a
 * kind not listed, goes to `nextStep`. Nothing is remembered between calls.
 */
import { cutText } from '../../../shared/text/cut-text.ts';
import type { Spoken } from '../http/language.ts';
import type { ModelAnswer, ModelCall } from './exchange.ts';
import { categoriesIn, healthFeaturesIn, listing } from './keyless/listing.ts';
import { nextStep } from './keyless/next-step.ts';
import { declaration, privacyItems } from './keyless/store-drafts.ts';

/** What the scripted model says when no test has told it otherwise: honest, and in the shape each prompt asks for. */
export function defaultAnswer(call: ModelCall): ModelAnswer {
  const data = call.prompt;
  // Without prompt data or a language the tag is empty, and the script of the text decides
  // instead.
  const language = spokenIn(String(data?.language ?? ''), call.text);
  const name = String(data?.appName ?? '');
  const json = (value: unknown): ModelAnswer => ({ text: JSON.stringify(value) });
  switch (data?.kind) {
    case 'compact':
      return { text: shorten(call) };
    case 'describe':
      return { text: 'A picture is attached. No model that can see it is connected.' };
    case 'review':
      // An empty list of findings would be shown as "reviewed".
      return { error: { status: 400, message: 'No model is connected that could read the change' } };
    case 'route':
      // Only what stands before the marker is judged, so a website mentioned earlier in the
      // conversation can't sway the route.
      return { text: endpointOf(call.text.split('\n\nRecent website conversation:')[0] ?? '') };
    case 'release-copy':
      return json(listing(call.text, language));
    case 'release-shorten':
    case 'release-relang':
      // A `max` that is missing, zero or not a number becomes 80.
      return { text: cutAtWord(call.text.trim(), Number(data.max) || 80) };
    case 'release-choices':
      return json({
        options: data.field === 'health' ? healthFeaturesIn(call.text) : categoriesIn(call.text),
      });
    case 'privacy-draft':
      return { text: privacyPolicy(name, String(data.email), String(data.day), language) };
    case 'app-privacy':
      return json({ items: privacyItems(data.hints) });
    case 'media-decl':
    case 'perm-decl':
      return { text: declaration(name, String(data.perm ?? 'media'), call.text) };
    case 'folder-scan':
      return json(judgeFolder(call.text, language));
    default:
      // `pieceMs` comes after the spread, so 10 replaces any pause that `nextStep` has set.
      return { ...nextStep(call), pieceMs: 10 };
  }
}

/**
 * A tag beats the text: `zh-CN` gives `zh`, and `fr` gives `en` even for Chinese text. Without a
 * tag one Han character is enough for `zh`; Indonesian can't be told from its letters and becomes
 * `en`.
 */
function spokenIn(tag: string, text: string): Spoken {
  if (tag) return tag.startsWith('zh') ? 'zh' : tag.startsWith('id') ? 'id' : 'en';
  return /\p{Script=Han}/u.test(text) ? 'zh' : 'en';
}

/** Keeps what the person said; that is what must not get lost. */
function shorten({ history, text }: ModelCall): string {
  // Lines are picked by their prefix, not by the role of their message. Further lines of the same
  // wish carry no prefix and are left out.
  const said = history
    .flatMap((message) => message.text.split('\n'))
    .filter((line) => line.startsWith('用户: '));
  // The prefix is four characters long, its space included. Of more than 40 wishes the latest 40
  // stay, each cut to at most 200 characters.
  const wishes = said.map((line) => `- ${cutAtWord(line.slice(4), 200)}`).slice(-40);
  return `## 用户要求与决定\n${wishes.join('\n') || '- (无)'}\n## 摘要\n${cutAtWord(text.trim(), 1200)}`;
}

function endpointOf(text: string): string {
  const web = /website|web page|网站|网页|官网|situs|halaman web/i.test(text);
  const app = /\bapp\b|aplikasi|手机|应用/i.test(text);
  // Equal means that both were named or neither was: "a website for my app" and "a diary" both
  // give `both`.
  if (web === app) return 'both';
  return web ? 'web' : 'app';
}

function judgeFolder(files: string, language: Spoken) {
  // The order decides: a folder with `package.json` and `index.html` is `code`, as the build files
  // are looked for first. Pictures and texts count only when neither of the others was found.
  const verdict = /package\.json|pubspec\.yaml|build\.gradle/.test(files)
    ? 'code'
    : /index\.html?/i.test(files)
      ? 'site'
      : /\.(docx?|pdf|md|txt|png|jpe?g)\b/i.test(files)
        ? 'materials'
        : 'unsure';
  const summary = {
    code: {
      zh: '看起来是一个需要构建的项目',
      en: 'This looks like a project to build',
      id: 'Ini tampak seperti proyek yang perlu dibangun',
    },
    site: {
      zh: '看起来是做好的网页',
      en: 'These look like finished web pages',
      id: 'Ini tampak seperti halaman web yang sudah jadi',
    },
    materials: {
      zh: '看起来是文字和图片素材',
      en: 'These look like texts and pictures',
      id: 'Ini tampak seperti teks dan gambar',
    },
    unsure: {
      zh: '看不出这个文件夹里是什么',
      en: "It isn't clear what this folder holds",
      id: 'Isi folder ini belum jelas',
    },
  }[verdict][language];
  return { verdict, dir: '', summary };
}

/**
 * Goes back to the last space only if that lies beyond half of `most`. With `most` at 80, a last
 * space at 70 ends the text there, while one at 12 would cost too much, so the word is split. Text
 * without spaces gives -1 and keeps the plain cut.
 */
function cutAtWord(text: string, most: number): string {
  if (text.length <= most) return text;
  const cut = cutText(text, most);
  const space = cut.lastIndexOf(' ');
  return (space > most / 2 ? cut.slice(0, space) : cut).trimEnd();
}

/**
 * The bracketed passages each hold a question and, after the bar, a suggested answer; keep that
 * form alike in all three languages.
 */
function privacyPolicy(name: string, email: string, day: string, language: Spoken): string {
  return {
    zh: `# ${name} 隐私政策

生效日期：${day}

## 我们收集什么
${name} 只处理你自己填写或保存的内容，以及让应用正常运行所需的技术信息。
【请确认:应用会收集哪些个人信息？|邮箱地址和你保存的内容】

## 用来做什么
这些信息只用于提供你使用的功能，不会出售，也不会用于广告。
【请确认:是否使用第三方服务？|仅使用云端托管服务】

## 保存与删除
你可以随时要求查看、更正或删除自己的信息。我们收到请求后会在 30 天内处理。

## 联系我们
有任何问题，请写信到 ${email}。`,
    en: `# Privacy policy of ${name}

In force from ${day}

## What we collect
${name} handles only what you enter or save yourself, and the technical data it needs to run.
[TO CONFIRM: Which personal data does the app collect?|Your email address and what you save]

## What for
This data serves the features you use. It is neither sold nor used for advertising.
[TO CONFIRM: Does the app use services of others?|Only the hosting of its cloud]

## Keeping and deleting
You can ask at any time to see, correct or delete your data. We answer within 30 days.

## Contact
Write to ${email} with any question.`,
    id: `# Kebijakan privasi ${name}

Berlaku sejak ${day}

## Yang kami kumpulkan
${name} hanya mengolah data yang Anda isi atau simpan sendiri, serta data teknis agar aplikasi berjalan.
[KONFIRMASI: Data pribadi apa yang dikumpulkan aplikasi?|Alamat email dan isi yang Anda simpan]

## Untuk apa
Data ini hanya dipakai untuk fitur yang Anda gunakan. Data tidak dijual dan tidak dipakai untuk iklan.
[KONFIRMASI: Apakah aplikasi memakai layanan pihak lain?|Hanya layanan hosting cloud]

## Penyimpanan dan penghapusan
Anda dapat meminta untuk melihat, memperbaiki, atau menghapus data Anda kapan saja. Kami menjawab dalam 30 hari.

## Kontak
Tulis ke ${email} untuk pertanyaan apa pun.`,
  }[language];
}
