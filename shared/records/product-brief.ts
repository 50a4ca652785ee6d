/** What was agreed with the person about a new product before the agent builds it. */
export type ProductBrief = IntakeState | SavedBrief;

/** The questions have begun, or the project needs none. */
interface IntakeState {
  status: 'asking' | 'skipped';
  updatedAt: string;
}

export interface SavedBrief {
  /** A draft waits for the person's word. */
  status: 'draft' | 'confirmed';
  updatedAt: string;
  audience: string;
  /** What the product does for its users. */
  job: string;
  flow: string;
  mustHave: string[];
  monetization: string;
  login: string;
  notes?: string;
  game?: GameBrief;
}

export interface GameBrief {
  genre: string;
  controls: string;
  /** How long one round takes. */
  session: string;
  references: string[];
  theme?: string;
}
