import { join } from 'node:path';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';

const anchor = 'screen: Dimensions.get("window").width < 768 ? "mobile" : "desktop",';
const channelLines = `  // 构建渠道(澄舟构建时注入):store = 商店包,preview = 测试 APK;封闭测试进度按它数真实安装
  channel: process.env.EXPO_PUBLIC_TOVA_CHANNEL ?? null,
`;

/** Lets the template's analytics tell a store's package from a test package. A file we don't recognise stays. */
export async function patchAnalyticsChannel(dir: string): Promise<boolean> {
  const path = join(dir, 'lib', 'analytics.ts');
  const text = await readForeignFile(path);
  if (text.includes('EXPO_PUBLIC_TOVA_CHANNEL') || text.split(anchor).length !== 2) return false;
  const end = text.indexOf('\n};', text.indexOf(anchor));
  if (end < 0) return false;
  await replaceFile(path, text.slice(0, end + 1) + channelLines + text.slice(end + 1));
  return true;
}
