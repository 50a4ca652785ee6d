type Vendor = 'anthropic' | 'glm' | 'deepseek' | 'openai';

export interface CapturedSecret {
  /** The environment variable that it is kept in. */
  name: string;
  value: string;
  /** `assign` for one written as NAME=value, else whose key it looks like. */
  kind: string;
  vendor?: Vendor;
}

/** In this order: the keys of Anthropic and DeepSeek also have the form of OpenAI's. */
const vendorSecretPatterns: { kind: string; form: RegExp; name: string; vendor?: Vendor }[] = [
  { kind: 'Anthropic', form: /\bsk-ant-[\w-]{20,}/g, name: 'ANTHROPIC_API_KEY', vendor: 'anthropic' },
  { kind: '智谱 GLM', form: /\b[0-9a-f]{32}\.[A-Za-z0-9]{16}\b/g, name: 'AI_API_KEY', vendor: 'glm' },
  { kind: 'DeepSeek', form: /\bsk-[0-9a-f]{32}\b/g, name: 'AI_API_KEY', vendor: 'deepseek' },
  {
    kind: 'OpenAI',
    form: /\bsk-(?:proj-|svcacct-|admin-)?[\w-]{20,}/g,
    name: 'AI_API_KEY',
    vendor: 'openai',
  },
  { kind: 'Stripe', form: /\b[sr]k_(?:live|test)_[A-Za-z0-9]{20,}\b/g, name: 'STRIPE_SECRET_KEY' },
  { kind: 'Google API', form: /\bAIza[\w-]{35}(?!\w)/g, name: 'GOOGLE_API_KEY' },
  { kind: 'GitHub', form: /\b(?:gh[pos]_|github_pat_)\w{20,}\b/g, name: 'GITHUB_TOKEN' },
  { kind: 'Resend', form: /\bre_[A-Za-z0-9]{20,}\b/g, name: 'RESEND_API_KEY' },
  { kind: 'Tavily', form: /\btvly-[\w-]{20,}/g, name: 'TAVILY_API_KEY' },
  { kind: 'AWS', form: /\bAKIA[A-Z0-9]{16}\b/g, name: 'AWS_ACCESS_KEY_ID' },
];

const secretAssignmentPattern =
  /\b([A-Z][A-Z0-9_]*(?:KEY|TOKEN|SECRET|PASSWORD|PASSWD))\s*[:=]\s*["'`]?([^\s"'`,;、。]{8,})["'`]?/g;

const vendorNames: [RegExp, Vendor][] = [
  [/DEEPSEEK/, 'deepseek'],
  [/GLM|ZHIPU|BIGMODEL/, 'glm'],
  [/OPENAI|GPT/, 'openai'],
  [/ANTHROPIC|CLAUDE/, 'anthropic'],
];

const providerFromEnvName = (name: string) => vendorNames.find(([pattern]) => pattern.test(name))?.[1];

const keyVendor = (value: string) =>
  vendorSecretPatterns.find(({ form, vendor }) => vendor && value.match(form)?.[0] === value)?.vendor;

/** Takes the keys and passwords out of a text, and names an environment variable for each. */
export function captureSecrets(text: string, placeholder: (name: string) => string) {
  const captured: CapturedSecret[] = [];
  const env: Record<string, string> = {};

  function capture(secret: CapturedSecret): string {
    const known = captured.find(({ value }) => value === secret.value);
    if (known) return placeholder(known.name);
    let name = secret.name;
    for (let number = 2; Object.hasOwn(env, name); number++) name = `${secret.name}_${number}`;
    captured.push({ ...secret, name });
    env[name] = secret.value;
    if (name === 'AI_API_KEY' && secret.vendor) env.AI_PROVIDER = secret.vendor;
    return placeholder(name);
  }

  let rest = text.replace(secretAssignmentPattern, (_assignment, written: string, value: string) => {
    const vendor = providerFromEnvName(written) ?? keyVendor(value);
    const vendorsName = vendor === 'anthropic' ? 'ANTHROPIC_API_KEY' : 'AI_API_KEY';
    return capture({ name: vendor ? vendorsName : written, value, kind: 'assign', vendor });
  });
  for (const { form, ...secret } of vendorSecretPatterns) {
    rest = rest.replace(form, (value) => capture({ ...secret, value }));
  }
  return { text: rest, captured, env };
}

/** Whole, or as far as it goes where the text was cut off. */
const privateKey =
  /-----BEGIN ([A-Z ]*PRIVATE KEY[A-Z ]*)-----(?:[\s\S]*?-----END \1-----|[\w\s\\+/=:,.-]*)/g;

/** Those in a file, where a name may stand beside a mask or beside the variable that it is read from. */
export function secretValues(text: string): string[] {
  const values = captureSecrets(text, () => '').captured.map(({ value }) => value);
  return [...(text.match(privateKey) ?? []), ...values.filter((value) => !/\[secret:|\benv[.[]/.test(value))];
}
