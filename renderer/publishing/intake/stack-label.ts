import type { StackCandidate } from '../../../shared/records/product-code.ts';
import type { PublishTranslate } from '../../release/progress/os-texts.ts';
import { webFrameworkLabels } from '../../ui/labels/frameworks.ts';

export const stackLabel = ({ stack, webFramework }: StackCandidate, t: PublishTranslate): string =>
  [t(`pubw.stack.${stack}`), webFramework && webFrameworkLabels[webFramework]].filter(Boolean).join(' · ');
