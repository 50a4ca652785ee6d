import type { Desktop } from '../../desktop/system.ts';

/** Brings WeChat to the front, for an invitation that was just copied. False where that can't be done. */
export async function openWechat(desktop: Pick<Desktop, 'openProgram'>): Promise<boolean> {
  for (const name of process.platform === 'win32' ? ['weixin://'] : ['WeChat', '微信']) {
    if (await desktop.openProgram(name).catch(() => false)) return true;
  }
  return false;
}
