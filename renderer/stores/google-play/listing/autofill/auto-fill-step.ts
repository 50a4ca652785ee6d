export interface AutoFillStep {
  key:
    | 'text'
    | 'category'
    | 'health'
    | 'email'
    | 'privacy'
    | 'shots'
    | 'feature'
    | 'icon'
    | 'content'
    | 'reviewLogin'
    | 'save';
  /** `todo` is left to the person. */
  status: 'doing' | 'done' | 'skip' | 'todo' | 'fail';
  note?: string;
  since: number;
}
