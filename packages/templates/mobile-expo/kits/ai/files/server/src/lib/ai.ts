// Asks a language model, from a route handler or another place on the server. The key never leaves it.
//
//   const answer = await askAi(question, { system: "You answer questions about our shop.", language });
//   return Response.json(answer); // Show answer.text either way; answer.ok says whether the model wrote it.
//
// Every call costs the owner money: bound what visitors may send, and how often.
// Settings in .env.local: AI_API_KEY (or ANTHROPIC_API_KEY), AI_PROVIDER; optionally AI_MODEL and AI_BASE_URL.
import "server-only";

export type AiMessage = { role: "user" | "assistant"; content: string };
export type AiProblem = "no-key" | "settings" | "busy" | "failed";
export type AiAnswer = { ok: true; text: string } | { ok: false; problem: AiProblem; text: string };

export interface AiOptions {
  /** Who the model is and what it should do. */
  system?: string;
  /** The language in which a problem is told. */
  language?: keyof typeof problemTexts;
  /** The longest answer. */
  maxTokens?: number;
  signal?: AbortSignal;
}

const problemTexts = {
  en: {
    "no-key": "The AI isn’t switched on yet: it still needs a key.",
    settings: "The AI isn’t set up properly. Its key, model and credit need a look.",
    busy: "The AI is busy right now. Please try again in a moment.",
    failed: "The AI didn’t answer. Please try again.",
  },
  zh: {
    "no-key": "AI 功能还没开通：还缺一个密钥。",
    settings: "AI 的设置有问题，需要检查密钥、模型和余额。",
    busy: "AI 现在有点忙，请稍后再试。",
    failed: "AI 没有回答，请再试一次。",
  },
  id: {
    "no-key": "AI belum aktif: kuncinya belum diisi.",
    settings: "Pengaturan AI belum benar. Kunci, model, dan saldonya perlu diperiksa.",
    busy: "AI sedang sibuk. Coba lagi sebentar lagi.",
    failed: "AI tidak menjawab. Silakan coba lagi.",
  },
};

const atOnce = { thinking: { type: "disabled" } };

/** All take the same request. In this order, because the keys of the others also begin as the last one's do. */
const providers = [
  { name: "anthropic", keys: /^sk-ant-/, url: "https://api.anthropic.com/v1", model: "claude-haiku-4-5" },
  {
    name: "deepseek",
    keys: /^sk-[0-9a-f]{32}$/,
    url: "https://api.deepseek.com",
    model: "deepseek-v4-flash",
    extras: atOnce,
  },
  {
    name: "glm",
    keys: /^[0-9a-f]{32}\.\w{16}$/,
    url: "https://open.bigmodel.cn/api/paas/v4",
    model: "glm-4.7-flash",
    extras: atOnce,
  },
  { name: "openai", keys: /^sk-/, url: "https://api.openai.com/v1", model: "gpt-4.1-mini" },
];

/** Whom to ask. A key whose provider isn't known is sent nowhere. */
function readSettings() {
  const { AI_API_KEY, ANTHROPIC_API_KEY, AI_PROVIDER, AI_BASE_URL, AI_MODEL } = process.env;
  const key = AI_API_KEY || ANTHROPIC_API_KEY;
  if (!key) return "no-key";
  const named = AI_API_KEY ? AI_PROVIDER?.toLowerCase() : "anthropic";
  const provider = providers.find(({ name, keys }) => (named ? name === named : keys.test(key)));
  const url = AI_BASE_URL?.replace(/\/$/, "") || provider?.url;
  const model = AI_MODEL || provider?.model;
  return url && model ? { key, url, model, provider } : "settings";
}

function problemOf(status: number): AiProblem {
  if (status === 429 || status === 503) return "busy";
  return status > 400 && status <= 404 ? "settings" : "failed";
}

/** Answers a question, or the last message of a conversation. Never throws. */
export async function askAi(question: string | AiMessage[], options: AiOptions = {}): Promise<AiAnswer> {
  const { system, language = "en", maxTokens = 1024, signal } = options;
  const fail = (problem: AiProblem): AiAnswer => ({ ok: false, problem, text: problemTexts[language][problem] });
  const settings = readSettings();
  if (typeof settings === "string") return fail(settings);
  const talk = typeof question === "string" ? [{ role: "user", content: question }] : question;
  try {
    const response = await fetch(`${settings.url}/chat/completions`, {
      method: "POST",
      headers: { authorization: `Bearer ${settings.key}`, "content-type": "application/json" },
      body: JSON.stringify({
        model: settings.model,
        messages: system ? [{ role: "system", content: system }, ...talk] : talk,
        [settings.provider?.name === "openai" ? "max_completion_tokens" : "max_tokens"]: maxTokens,
        ...settings.provider?.extras,
      }),
      signal: AbortSignal.any([AbortSignal.timeout(60_000), ...(signal ? [signal] : [])]),
    });
    if (!response.ok) {
      // Only the status is logged: a refusal may quote the key.
      console.warn(`[ai] ${settings.model} answered ${response.status}`);
      return fail(problemOf(response.status));
    }
    const reply: { choices?: { message?: { content?: string | null } }[] } = await response.json();
    const text = reply.choices?.[0]?.message?.content?.trim();
    return text ? { ok: true, text } : fail("failed");
  } catch (error) {
    console.warn(`[ai] no answer from ${settings.model}: ${error instanceof Error ? error.name : "unknown"}`);
    return fail("failed");
  }
}
