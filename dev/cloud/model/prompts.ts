import type { PromptData } from './prompt-data.ts';
import { systemPrompt } from './system-prompt.ts';

const languages: Record<string, string> = {
  'zh-CN': 'Simplified Chinese',
  'en-US': 'English',
  id: 'Indonesian',
};
const languageOf = (data: PromptData) => languages[String(data.language)] ?? 'English';
const onlyJson = 'Answer with one JSON object and nothing else: no code fence, no comment.';

/** The prompt behind each kind of marker. */
export const prompts = {
  system: systemPrompt,

  hint: ({ scenario }) =>
    ({
      create:
        '[This turn makes something new. Build the whole main flow before any detail, start the preview, look at it with inspect_preview, and mend what you see.]',
      change:
        '[This turn changes something that works. Read the files concerned first, change as little as the wish needs, and check the changed page in the preview.]',
      fix: '[This turn mends a fault. Find its cause in the code and the preview logs before you change anything, mend the cause, and prove in the preview that it is gone.]',
    })[String(scenario)] ?? '',

  compact: () =>
    `You shorten the record of a conversation between a person and the agent that builds their product, so that the agent can go on without the old messages. Write in the language of the conversation, in exactly two sections:
## 用户要求与决定
Everything the person asked for, decided or ruled out, one point a line, in their own words where these matter. Leave out nothing that still holds; where a later decision replaces an earlier one, keep the later.
## 摘要
What was built, in which files, what is unfinished, known faults, and the next step.`,

  describe: () =>
    'Describe the image for an engineer who cannot see it: what it shows, the layout from top to bottom, every readable text word for word, colours, and what seems wrong or marked. Say nothing about what you cannot see.',

  review: () =>
    `You review a change to a product whose owner cannot read code. Report only faults that a user would meet or that lose or expose data: crashes, wrong results, broken links, missing error handling, secrets in client code. No matters of style, no guesses. ${onlyJson} Shape: {"issues":[{"file":"path","problem":"what goes wrong and when","fix":"what to change"}]}, at most 5, the gravest first, an empty list when the change is sound.`,

  route: ({ webName, appName }) =>
    `A product has a website ("${webName}") and a mobile app ("${appName}"). Decide which of them the person's message asks to change. Answer with one word: web, app, both, or none when it asks for no change.`,

  'release-copy': (data) =>
    `You write the store listing of a mobile app from the facts given. Write in ${languageOf(data)}, concretely, in the words of its users; claim nothing the facts don't show. ${onlyJson} Fields: title (at most 30 characters), shortDescription (at most 80), description (at most 4000, short paragraphs), category (a Google Play category id such as PRODUCTIVITY), healthFeatures (list, only for health apps), iosSubtitle (at most 30), iosKeywords (at most 100, separated by commas), questions (list of what only the owner can answer).`,

  'release-shorten': (data) =>
    `Shorten the given ${String(data.field)} of a store listing to at most ${data.max} characters, in ${languageOf(data)}. Keep the name and the main benefit. Answer with the text only.`,

  'release-relang': (data) =>
    `Write the given store text in ${languageOf(data)}, as a native speaker would, with at most ${data.max} characters. Keep names. Answer with the text only.`,

  'release-choices': (data) =>
    `From what is known about an app, suggest the fitting answers to the store's question about its ${data.field === 'health' ? 'health features' : 'category'}. ${onlyJson} Shape: {"options":[{"id":"ID AS THE STORE WRITES IT","why":"short reason in ${languageOf(data)}"}]}, at most 5, the best first.`,

  'privacy-draft': (data) =>
    `Write the privacy policy of the app "${data.appName}" in ${languageOf(data)}, dated ${data.day}, with the contact ${data.email}. Use only what the code and notes given show: which data, for what, where it is kept, who receives it, how long, how to have it deleted. Mark every point that only the owner knows as ${confirmMark(data)}. Plain words, headings, no code fence.`,

  'app-privacy': (data) =>
    `Fill in the App Store's privacy questions for "${data.appName}". Features found in the code: ${JSON.stringify(data.hints ?? [])}. ${onlyJson} Shape: {"items":[{"category":"Apple's data type","purposes":["Apple's purpose"],"linked":true,"note":"reason in ${languageOf(data)}"}]}, an empty list when nothing is collected.`,

  'media-decl': ({ appName }) =>
    `Google Play asks why "${appName}" needs access to all photos and videos. Explain from the code given, in English, in two to four sentences, which core feature needs it and why a single choice by the user is not enough. If no core feature needs it, begin with NOT_CORE and say why.`,

  'perm-decl': ({ appName, perm }) =>
    `Google Play asks why "${appName}" needs the permission ${perm}. Explain from the code given, in English, in two to four sentences, which core feature needs it and what the user sees. If no core feature needs it, begin with NOT_CORE and say why.`,

  'folder-scan': (data) =>
    `A person wants to publish what lies in a folder. Judge by its list of files and the texts given. ${onlyJson} Shape: {"verdict":"site" (finished web pages) | "code" (a project to build) | "materials" (texts and pictures) | "unsure","dir":"the folder inside that counts, or empty","summary":"one sentence in ${languageOf(data)}","options":["other folders that might be meant"]}.`,
} satisfies Record<string, (data: PromptData) => string>;

function confirmMark({ language }: PromptData): string {
  if (language === 'zh-CN') return '【请确认:问题|建议的写法】';
  return language === 'id' ? '[KONFIRMASI: pertanyaan|usulan]' : '[TO CONFIRM: question|suggestion]';
}
