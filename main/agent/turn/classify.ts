import type { ProductBrief } from '../../../shared/records/product-brief.ts';
import type { TurnScenario } from '../../../shared/records/session-event.ts';
import { isBeingAgreed } from '../brief.ts';

const anyOf = (...patterns: RegExp[]) => new RegExp(patterns.map(({ source }) => source).join('|'), 'i');

const namesFault = anyOf(
  /报错|错误|出错|异常|失败|崩溃|闪退|白屏|不对|坏了|不行了|不能用|用不了|打不开|没反应|修(?![改饰订])/,
  /\b(?:bug|error|fix|broken|rusak)\b/,
  /exception|typeerror|referenceerror|failed|perbaiki|tidak berfungsi|cannot /,
  // Most people name no error, they tell what doesn't happen.
  /没有反应|不起作用|不管用/,
  /\b(?:does nothing|nothing happens|not working|stopped working|crash(?:es|ed)?)\b/,
  /\b(?:(?:do|does|did)(?:n['’]?t| not)|won['’]?t) (?:work|respond|react|open|load|start|do anything)\b/,
  /^why (?:do|does|did|is|are|ca|wo)n['’]?t\b/,
  /\b(?:tidak|tak|nggak|gak|ga) (?:jalan|bekerja|merespons|bisa (?:di|ter)\w+|terjadi apa)/,
);

const wantsChange = anyOf(
  /改|加(?!载)|添|换|删|去掉|做|弄|调(?!用)|实现|写|生成|设计|优化|重构|帮我|给我|把|让它|新增|支持|接入/,
  /\b(?:make|add|change|update|remove|delete|create|build|implement|rename|move|replace|design)\b/,
  /\b(?:tambah|ubah|ganti|hapus|buat)\b/,
  // Asked politely, a wish has the form of a question.
  /放[上到]|^(?:can|could|would|will) (?:you|we|there)\b(?! (?:tell|explain)\b)|\bput\b/,
  /^(?:tolong|bisa(?:kah)?)\b(?! (?:jelaskan|beri tahu)\b)/,
);

const asksQuestion = anyOf(
  /[?？吗呢]$/,
  /^(?:什么|怎么|为什么|为啥|如何|哪|是不是|是否|有没有|能不能|可不可以|多少|几)/,
  /^(?:what|how|why|where|which|who|when|is|are|does|do|can|could|should)\b/,
  /^(?:apa|bagaimana|kenapa|mengapa|berapa|di mana)\b/,
);

/** What kind of turn the person's own words ask for. */
export function classifyScenario(
  words: string,
  isNew: boolean,
  brief?: ProductBrief,
  hint?: TurnScenario,
): TurnScenario {
  const text = words.trim();
  if (hint) return hint;
  if (isBeingAgreed(brief)) return 'create';
  if (namesFault.test(text)) return 'fix';
  if (isNew) return 'create';
  return asksQuestion.test(text) && !wantsChange.test(text) ? 'ask' : 'change';
}
