/** What a preview's page and the preview pane tell each other through window messages. */
export type PreviewPageMessage =
  | { type: 'tova:pick'; on: boolean }
  | ({ type: 'tova:picked' } & PickedElement)
  | { type: 'tova:pick-cancel' }
  /** `age`: milliseconds since its address was called. */
  | { type: 'tova:opened'; age: number }
  | { type: 'tova:nav'; path: string }
  | { type: 'tova:top-color'; color: string }
  | { type: 'tova:painted' }
  /** The server has answered with an error in place of the page. */
  | { type: 'tova:refused'; status: number }
  /** It has none where the frame has opened. */
  | { type: 'tova:no-front-page' };

export interface PickedElement {
  tag: string;
  text: string;
  /** Where it sits: the element behind at most three of those around it. */
  path: string;
  /** The nearest heading above it. */
  heading: string;
  page: string;
  rect: { x: number; y: number; w: number; h: number };
  vw: number;
  vh: number;
}
