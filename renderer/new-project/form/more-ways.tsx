import './form.css';
import type { ReactNode } from 'react';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { Caret } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { LanguageFields, TargetFields } from './audience-fields.tsx';
import { NameRow } from './name-row.tsx';
import { type FormProps, isAdopting } from './project-form.ts';
import { SourceFields } from './source-fields.tsx';

interface MoreWaysProps extends FormProps {
  open: boolean;
  onOpen: (open: boolean) => void;
  /** For newcomers the form has a title. */
  guided?: boolean;
  onCreate: () => void;
  /** What went wrong with the form's last try. */
  failure: ReactNode;
}

const bringIntoSight = (form: HTMLElement | null): void => {
  form?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
};

/** Begins from a name alone, from existing code or from a live website. */
export function MoreWays({ open, onOpen, guided, onCreate, failure, ...fields }: MoreWaysProps) {
  const t = useT(workspaceMessages);
  const { form, change } = fields;
  return (
    <section className="more-ways">
      <LinkButton look="quiet" aria-expanded={open} onClick={() => onOpen(!open)}>
        <Caret open={open} />
        {t('newProject.moreWays')}
      </LinkButton>
      {open && (
        <div className="project-form" ref={bringIntoSight}>
          {guided && <h2>{t('newProject.ownName')}</h2>}
          <SourceFields {...fields} />
          <NameRow
            placeholder={t(
              form.mode === 'app' ? 'newProject.namePlaceholderApp' : 'newProject.namePlaceholderWeb',
            )}
            name={form.name}
            onName={(name) => change({ name })}
            action={t('newProject.create')}
            onCreate={onCreate}
          />
          {failure}
          {!isAdopting(form) && <LanguageFields {...fields} />}
          {form.mode === 'web' && <TargetFields {...fields} />}
        </div>
      )}
    </section>
  );
}
