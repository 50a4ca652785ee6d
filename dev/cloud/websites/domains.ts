import { randomBytes } from 'node:crypto';
import { domainToASCII } from 'node:url';
import type { DomainAnswer } from '../../../shared/bridge/areas/cloud.ts';
import type { StoredApp } from '../apps.ts';
import type { Cloud } from '../cloud.ts';
import { Refusal, type Routes, type Said, textOf } from '../http/router.ts';

type Domains = { ofApp: Record<string, { domain: string; proof: string; boundAt: number }> };

/** Domains of people's own. No name server is asked: the records count as entered after a while. */
export function domainRoutes(cloud: Cloud): Routes {
  const { apps } = cloud;
  const shape = { domain: 'string', proof: 'string', boundAt: 'number' } as const;
  const kept = cloud.keep<Domains>('domains', { ofApp: {} }, { ofApp: { '*': shape } });

  function answerFor(stored: StoredApp): DomainAnswer {
    const { app } = stored;
    const bound = kept.value.ofApp[app.id];
    const steps = bound ? (cloud.now() - bound.boundAt) / cloud.settings.domainStepMs : 0;
    apps.change(stored, { custom_domain: bound?.domain, custom_domain_ready: steps >= 2 });
    if (!bound) return { domain: null, app };
    const { domain, proof } = bound;
    const records = [
      { type: 'TXT', name: `_velmora.${domain}`, value: `velmora-verify=${proof}` },
      { type: 'A', name: domain, value: '127.0.0.1' },
    ];
    return { domain: { domain, verified: steps >= 1, configured: steps >= 2, records }, app };
  }

  const unbind = ({ app }: StoredApp) => void kept.change(({ ofApp }) => delete ofApp[app.id]);
  apps.onRemove(unbind);

  return {
    'GET /api/apps/:appId/domain': apps.shared((_call, stored) => answerFor(stored)),
    'PUT /api/apps/:appId/domain': apps.owned(({ body }, stored) => {
      const { id, status } = stored.app;
      if (status !== 'published') throw new Refusal(409, texts.unpublished);
      const domain = domainOf(textOf(body.domain));
      const holder = Object.entries(kept.value.ofApp).find(([, bound]) => bound.domain === domain)?.[0];
      if (holder && holder !== id) throw new Refusal(409, texts.taken);
      const bound = { domain, proof: randomBytes(12).toString('hex'), boundAt: cloud.now() };
      if (!holder) kept.change(({ ofApp }) => Object.assign(ofApp, { [id]: bound }));
      return answerFor(stored);
    }),
    'DELETE /api/apps/:appId/domain': apps.owned((_call, stored) => {
      unbind(stored);
      return answerFor(stored);
    }),
  };
}

function domainOf(typed: string): string {
  const domain = domainToASCII(typed.replace(/^https?:\/\//i, '').replace(/\.?\/?$/, ''));
  const isName = /^([a-z\d]([a-z\d-]{0,61}[a-z\d])?\.)+[a-z][a-z\d-]{1,62}$/.test(domain);
  if (!isName || domain.length > 253) throw new Refusal(400, texts.wrong);
  return domain;
}

const texts = {
  unpublished: {
    zh: '先把网站上线一次，再绑定域名',
    en: 'Put the website live once, then connect a domain',
    id: 'Tayangkan situsnya sekali, lalu hubungkan domain',
  },
  wrong: {
    zh: '这不像一个域名，应该像 www.example.com',
    en: "This isn't a domain. One looks like www.example.com",
    id: 'Ini bukan domain. Contohnya: www.example.com',
  },
  taken: {
    zh: '这个域名已经绑定了别的产品，先在那边解绑',
    en: 'This domain is connected to another product. Remove it there first',
    id: 'Domain ini terhubung ke produk lain. Lepaskan dulu di sana',
  },
} satisfies Record<string, Said>;
