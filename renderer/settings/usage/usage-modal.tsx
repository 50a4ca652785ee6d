import './usage-modal.css';
import { useState } from 'react';
import type { UsageDetail } from '../../../shared/bridge/areas/cloud.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Segments } from '../../ui/controls/choices.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';
import { ModalFrame, ModalHead } from '../../ui/modal/modal.tsx';
import { useResizableModal } from '../../ui/modal/use-resizable-modal.tsx';
import { EmptyState, ErrorNotice } from '../../ui/notices/notice.tsx';
import { productLabel, type UsedBy, usageByProduct } from './usage-figures.ts';
import { OtherUsage, UsageByDay, UsageByProduct, UsageTechDetails } from './usage-sections.tsx';
import { useUsageDetail } from './use-usage-detail.ts';

export interface UsageModalProps {
  /** They give the rows their names. */
  projects: readonly ProjectRecord[];
  onClose: () => void;
}

export function UsageModal({ projects, onClose }: UsageModalProps) {
  const t = useT(workspaceMessages);
  const resize = useResizableModal('usage', useT(releaseMessages)('panel.resize'));
  const [period, setPeriod] = useState<'7' | '30'>('30');
  const detail = useUsageDetail(period === '7' ? 7 : 30, period);
  const loading = detail.state === 'loaded' ? detail.reloading : detail.state === 'loading';
  return (
    <ModalFrame label={t('usage.title')} className="usage" resize={resize} onClose={onClose}>
      <ModalHead title={t('usage.title')} onClose={onClose}>
        <Segments
          label={t('usage.title')}
          value={period}
          onChange={setPeriod}
          choices={[
            { value: '7', label: t('usage.days7') },
            { value: '30', label: t('usage.days30') },
          ]}
        />
        <Button look="ghost" size="small" icon="refresh" busy={loading} onClick={detail.reload}>
          {t('usage.refresh')}
        </Button>
      </ModalHead>
      <div className="modal-body">
        <ErrorNotice error={detail.error} />
        {detail.state === 'loading' && <SpinnerLine>{t('usage.loading')}</SpinnerLine>}
        {detail.value && <Figures detail={detail.value} labelOf={(row) => productLabel(row, projects, t)} />}
      </div>
    </ModalFrame>
  );
}

function Figures({ detail, labelOf }: { detail: UsageDetail; labelOf: (row: UsedBy) => string }) {
  const t = useT(workspaceMessages);
  const products = usageByProduct(detail);
  const [top] = products;
  return (
    <>
      <dl className="kpis">
        <Kpi
          name={t('usage.kCalls')}
          value={String(detail.total.calls)}
          hint={t('usage.kTodayHint', { calls: detail.todayTok.calls })}
        />
        <Kpi
          name={t('usage.kTop')}
          value={top ? labelOf(top) : '—'}
          hint={top && t('usage.kTopHint', { pct: top.share })}
        />
        <Kpi name={t('usage.kCost')} value={t('usage.kCostFree')} hint={t('usage.kCostHint')} />
      </dl>
      <p className="muted">{t('usage.free')}</p>
      {detail.total.calls === 0 ? (
        <EmptyState title={t('usage.empty')} />
      ) : (
        <>
          <UsageByDay detail={detail} />
          <div className="beside">
            <UsageByProduct products={products.slice(0, 12)} labelOf={labelOf} />
            <OtherUsage counts={detail.counts} />
          </div>
          <UsageTechDetails detail={detail} labelOf={labelOf} />
        </>
      )}
    </>
  );
}

const Kpi = ({ name, value, hint }: { name: string; value: string; hint?: string }) => (
  <div>
    <dt>{name}</dt>
    <dd className="cut" title={value}>
      {value}
    </dd>
    {hint && <dd>{hint}</dd>}
  </div>
);
