export { sourceOf } from '../../../../common/source-of.ts';
