import { useEffect, useRef } from 'react';
import {
  isChoiceQuestion,
  productionAccessChoices,
  type ProductionAccessQuestion as Question,
} from '../../../../shared/records/publishing/store-choices.ts';
import { prodAccessMessages } from '../../../messages/prod-access/prod-access-messages.ts';
import { classes } from '../../../ui/controls/classes.ts';
import { TextArea } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Pill } from '../../../ui/lists/marks.tsx';
import { CustomSelect } from '../../../ui/menus/select.tsx';
import { hasMarker, needsPerson, scrollToMarker } from './fill-in.ts';

interface QuestionProps {
  question: Question;
  value: string;
  disabled: boolean;
  onChange: (answer: string) => void;
}

export function ProductionAccessQuestion({ question, value, disabled, onChange }: QuestionProps) {
  const t = useT(prodAccessMessages);
  const box = useRef<HTMLTextAreaElement>(null);
  const needs = needsPerson(value);
  useEffect(() => {
    if (needs && box.current) scrollToMarker(box.current);
  }, [needs]);
  return (
    <div className={classes('prod-access-q', needs && 'needs')} data-question={question}>
      <p>
        <label htmlFor={`pa-${question}`}>{t(`pa.q.${question}`)}</label>{' '}
        {needs && <Pill tone="attention">{t('pa.needs')}</Pill>}
      </p>
      {isChoiceQuestion(question) ? (
        <CustomSelect<string>
          ariaLabel={t(`pa.q.${question}`)}
          placeholder={t('pa.choose')}
          value={value}
          disabled={disabled}
          options={productionAccessChoices[question].map((choice) => ({
            value: choice,
            label: t(`pa.o.${choice}`),
          }))}
          onChange={onChange}
        />
      ) : (
        <TextArea
          ref={box}
          id={`pa-${question}`}
          lang="en"
          rows={4}
          maxLength={1500}
          value={value}
          disabled={disabled}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
      {hasMarker(value) && <small className="wanted">{t('pa.fillNow') + t(`pa.qhint.${question}`)}</small>}
    </div>
  );
}
