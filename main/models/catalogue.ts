import { getQualitySettings } from './quality-settings.ts';

const flash = 'deepseek-flash';
const pro = 'deepseek-v4-pro';

const defaultVisionModels: readonly string[] = [flash, 'glm-5.3-flash', 'deepseek-v4-flash-vision-exp'];

let defaultId = flash;
let visionIds = defaultVisionModels;

export const defaultModelId = (): string => defaultId;

export function setDefaultModelId(id?: string): void {
  defaultId = id?.trim() || flash;
}

export function setVisionModels(ids?: readonly string[]): void {
  visionIds = ids?.length ? [...ids] : defaultVisionModels;
}

export const isVisionModel = (id: string): boolean => visionIds.includes(id);

const modelFamily = (id: string): string => id.replace(/-.*/s, '').toLowerCase();

/** The model that puts images into words for one that can't see them. */
export function describeModelFor(id: string): string | undefined {
  return isVisionModel(id) ? undefined : visionIds.find((other) => modelFamily(other) === modelFamily(id));
}

/** The model that reads this one's changes. */
export function reviewModelFor(id: string): string {
  return lookupByPrefix(getQualitySettings().reviewModels, id) || (id.startsWith(pro) ? 'glm-5.3' : pro);
}

/** The stronger model that takes over a repair this one has failed at. */
export function escalateModelFor(id: string): string | undefined {
  const chosen = lookupByPrefix(getQualitySettings().escalateModels, id);
  if (chosen !== undefined) return chosen || undefined;
  return id.startsWith(flash) ? pro : undefined;
}

/** The value of the longest key that the text begins with. */
function lookupByPrefix<T>(map: Record<string, T> | undefined, text: string): T | undefined {
  const fitting = Object.entries(map ?? {}).filter(([key]) => text.startsWith(key));
  return fitting.sort(([a], [b]) => b.length - a.length)[0]?.[1];
}
