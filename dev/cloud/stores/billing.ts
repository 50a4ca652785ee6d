import { asObject } from '../../../shared/as-object.ts';
import type { AppBilling, BillingPlan } from '../../../shared/bridge/areas/cloud.ts';
import { submissionStatus } from '../builds/progress.ts';
import type { Cloud } from '../cloud.ts';
import { Refusal, type Routes, textOf } from '../http/router.ts';
import { storeKnows } from './add-submission.ts';

/** An app's subscription on Google Play. Nobody can buy it here. */
export function billing(cloud: Cloud): Routes {
  const { apps, releases } = cloud;
  const noSales = { active: 0, new30d: 0, canceled: 0, testPurchases: 0, monthlyIdr: 0 };

  return {
    'GET /api/apps/:appId/billing': apps.owned((_call, { app }) => ({
      billing: { status: 'none', ...releases.of(app.id).billing, ...noSales } satisfies AppBilling,
    })),
    'POST /api/apps/:appId/billing': apps.owned((_call, { app }) =>
      releases.change(app.id, (release) => {
        const waits = cloud.settings.billingWaits && release.billing?.status !== 'enabled';
        release.billing = { ...release.billing, status: waits ? 'pending' : 'enabled' };
        return { status: release.billing.status };
      }),
    ),
    'PUT /api/apps/:appId/billing/product': apps.owned(({ body }, stored) => {
      const { billing: before, submissions } = releases.of(stored.app.id);
      if (before?.status !== 'enabled') throw new Refusal(409, texts.off, { code: 'billing_not_enabled' });
      if (!storeKnows(cloud, stored, { platform: 'android' }))
        throw new Refusal(409, texts.noApp, { code: 'play_app_missing' });
      if (
        !submissions.some(
          (one) => one.platform === 'android' && submissionStatus(one, cloud.now()) === 'done',
        )
      )
        throw new Refusal(409, texts.noBuild, { code: 'billing_needs_build' });
      const plans = [body.plans].flat().map(planOf);
      const title = textOf(body.title);
      if (!title || plans.length === 0) throw new Refusal(400, texts.product);
      const product = { productId: textOf(body.productId) || 'premium', title, plans };
      releases.change(stored.app.id, () => Object.assign(before, { product }));
    }),
  };
}

function planOf(value: unknown): BillingPlan {
  const { id, period, priceIdr } = asObject(value) ?? {};
  const plan = { id: textOf(id), period: textOf(period), priceIdr: Number(priceIdr) };
  if (!plan.id || !plan.period || !(plan.priceIdr > 0)) throw new Refusal(400, texts.product);
  return plan;
}

const texts = {
  off: { zh: '还没开通付费服务', en: "Billing isn't turned on yet", id: 'Pembayaran belum diaktifkan' },
  noApp: {
    zh: 'Google Play 里还没有这个 App',
    en: "This app isn't in Google Play yet",
    id: 'Aplikasi ini belum ada di Google Play',
  },
  noBuild: {
    zh: '要先把一个商店包提交到测试轨道',
    en: 'Submit a store build to a test track first',
    id: 'Kirim dulu build toko ke jalur pengujian',
  },
  product: {
    zh: '商品要有名称和至少一个带价格的方案',
    en: 'A product needs a title and at least one plan with a price',
    id: 'Produk perlu judul dan paling sedikit satu paket berharga',
  },
};
