import type { AppBilling } from '../../shared/bridge/areas/cloud.ts';
import type { BillingRequest } from '../agent/tools/options.ts';
import type { CloudClient } from '../cloud/client.ts';
import type { BillingProduct } from '../cloud/endpoints/apps.ts';
import { CloudError, messageOf } from '../operations/errors.ts';

type BillingCloud = Pick<CloudClient, 'getBilling' | 'enableBilling' | 'setBillingProduct'>;

/** Does what the agent asks about an app's subscription. The texts are for it, also of a failure. */
export async function billingSetup(
  cloud: BillingCloud,
  appId: string | null | undefined,
  { action, product }: BillingRequest,
): Promise<string> {
  if (!appId) throw new Error('这个产品还没绑定云端:先登录并打一次包(或上线一次服务器),再开通付费。');
  try {
    if (action === 'enable')
      return (await cloud.enableBilling(appId)).status === 'enabled' ? enabled : pending;
    if (action === 'status' || !product) return statusText((await cloud.getBilling(appId)).billing);
    await cloud.setBillingProduct(appId, product);
    return productText(product);
  } catch (error) {
    throw new Error(failureText(error));
  }
}

const rupiah = (amount: number) => `Rp ${amount.toLocaleString('id-ID')}`;

const enabled =
  '付费服务已开通。下一步:确认已装付费套件并放了 <Paywall />,打商店包提交到测试轨道,然后 set_product 建商品。';
const pending =
  '已提交开通申请:这个 App 挂在平台的共享上架账号下,订阅收入归该账号主人,需要账号主人在飞书确认后才生效。告诉用户「已发给账号主人确认」,确认前不要调 set_product。';

function productText({ productId, title, plans }: BillingProduct): string {
  const priced = plans.map(({ id, period, priceIdr }) => `${id}(${period},${rupiah(priceIdr)})`).join('、');
  return `订阅商品已在 Google Play 建好并激活:${productId || 'premium'} · ${title} · 方案 ${priced}。其他国家价格由 Google 自动换算。下一步:请用户在 Play 管理中心「设置 → 许可测试」加自己的 Google 账号,用测试轨道装的包走一遍购买(测试购买不扣钱)。`;
}

function statusText({
  status,
  product,
  active,
  new30d,
  canceled,
  testPurchases,
  monthlyIdr,
}: AppBilling): string {
  const state = status === 'enabled' ? '已开通' : status === 'pending' ? '待上架账号主人确认' : '未开通';
  const plans = product?.plans
    .map(({ id, period, priceIdr }) => `${id} ${period} ${rupiah(priceIdr)}`)
    .join(' / ');
  return [
    `付费服务:${state}`,
    product ? `商品:${product.productId || 'premium'} · ${product.title} · ${plans}` : '商品:还没建',
    `有效订阅 ${active} · 近 30 天新增 ${new30d} · 已取消 / 过期 ${canceled} · 测试购买 ${testPurchases}`,
    `预估月收入 ${rupiah(monthlyIdr)}(按方案价格折算,未扣 Google 服务费,以 Play 后台财务报表为准)`,
  ].join('\n');
}

function failureText(error: unknown): string {
  switch (error instanceof CloudError && error.code) {
    case 'billing_not_enabled':
      return '还没开通付费服务:先 billing_setup enable。';
    case 'billing_needs_build':
      return 'Google 还不允许建订阅商品:要先打一个装了付费套件的商店包(AAB)并提交到测试轨道,等商店处理完(release_status 看到 done)再 set_product。';
    case 'play_app_missing':
      return `${messageOf(error)}。先打商店包并提交到测试轨道。`;
    default:
      return `付费服务操作失败:${messageOf(error)}`;
  }
}
