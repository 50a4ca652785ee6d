import type { StackCandidate } from '../../../shared/records/product-code.ts';
import { webFrameworkLabels } from '../../common/labels/frameworks.ts';
import type { PublishTranslate } from '../rules/progress/os-texts.ts';

export const stackLabel = ({ stack, webFramework }: StackCandidate, t: PublishTranslate): string =>
  [t(`pubw.stack.${stack}`), webFramework && webFrameworkLabels[webFramework]].filter(Boolean).join(' · ');
