import { tool } from 'ai';
import { z } from 'zod';
import { locales } from '../../../../shared/messages/languages.ts';
import { toolMarker } from '../../../models/markers.ts';
import type { ProductHooks } from '../options.ts';

type Hook<Name extends keyof ProductHooks> = NonNullable<ProductHooks[Name]>;

const language = z.enum(locales);

const planSchema = z.object({
  id: z
    .string()
    .regex(/^[a-z][a-z0-9-]{0,62}$/)
    .describe(toolMarker('td1c6b72e')),
  period: z.enum(['P1W', 'P1M', 'P3M', 'P6M', 'P1Y']).describe(toolMarker('tf8f0ea81')),
  priceIdr: z.int().min(1000).max(10_000_000).describe(toolMarker('t2669753b')),
});

const billingProductSchema = z.object({
  productId: z
    .string()
    .regex(/^[a-z][a-z0-9_.]{0,39}$/)
    .optional()
    .describe(toolMarker('t7dddcd4c')),
  title: z.string().min(1).max(55).describe(toolMarker('t63de5677')),
  benefits: z.array(z.string().min(1).max(40)).min(1).max(4).describe(toolMarker('t6fa69900')),
  description: z.string().max(80).optional(),
  plans: z.array(planSchema).min(1).max(4),
});

export const setProductNameTool = (onRename: Hook<'onRename'>) =>
  tool({
    description: toolMarker('t43687af6'),
    inputSchema: z.object({ name: z.string().trim().min(1).max(30) }),
    async execute({ name }) {
      await onRename(name);
      return `产品名已改为「${name}」`;
    },
  });

export const setProductLanguagesTool = (onLanguages: Hook<'onLanguages'>) =>
  tool({
    description: toolMarker('t630db76f'),
    inputSchema: z.object({ languages: z.array(language).min(1).max(3), defaultLanguage: language }),
    async execute({ languages, defaultLanguage: wanted }) {
      const chosen = languages.includes(wanted) ? wanted : (languages[0] ?? wanted);
      await onLanguages(languages, chosen);
      return `产品语言已设为 ${languages.join('/')},默认 ${chosen}。接着改代码里的语言配置和字典。`;
    },
  });

export const enableDatabaseTool = (onEnableDatabase: Hook<'onEnableDatabase'>) =>
  tool({
    description: toolMarker('t33116ad6'),
    inputSchema: z.object({ reason: z.string().max(120).describe(toolMarker('t93afed25')) }),
    execute: ({ reason }) => onEnableDatabase(reason),
  });

export const releaseStatusTool = (onReleaseStatus: Hook<'onReleaseStatus'>) =>
  tool({ description: toolMarker('t01264f33'), inputSchema: z.object({}), execute: () => onReleaseStatus() });

export const billingSetupTool = (onBilling: Hook<'onBilling'>) =>
  tool({
    description: toolMarker('t53808457'),
    inputSchema: z.object({
      action: z.enum(['status', 'enable', 'set_product']),
      product: billingProductSchema.optional().describe(toolMarker('t8dd5957a')),
    }),
    async execute({ action, product }) {
      if (action !== 'set_product') return onBilling({ action });
      if (!product) throw new Error('缺少 product:set_product 要给 title / benefits / plans。');
      return onBilling({ action, product });
    },
  });

export const updateStoreListingTool = (onUpdateListing: Hook<'onUpdateListing'>) =>
  tool({
    description: toolMarker('listing_update'),
    inputSchema: z.object({
      description: z.string().min(10).max(4000).optional().describe(toolMarker('listing_description')),
      promotionalText: z.string().max(80).optional().describe(toolMarker('listing_promo')),
      subtitle: z.string().max(30).optional().describe(toolMarker('listing_subtitle')),
      keywords: z.string().max(100).optional().describe(toolMarker('listing_keywords')),
      whatsNew: z.string().max(4000).optional().describe(toolMarker('listing_whatsnew')),
      reviewNotes: z.string().max(4000).optional().describe(toolMarker('listing_review_notes')),
    }),
    execute: (fields) => onUpdateListing(fields),
  });
