import type { ReactNode } from 'react';
import { Hull, type HullProps } from '../../../ui/boat/hull.tsx';
import { Sign } from '../../../ui/signs/sign.tsx';
import type { SignKind } from '../../../ui/signs/sign-kind.ts';

interface StoreTurnProps {
  sign: SignKind;
  title: string;
  text: string;
  boat: Pick<HullProps, 'sail' | 'afloat'>;
  children?: ReactNode;
}

/** While the store has the turn, a step is only its words and the boat. */
export const StoreTurn = ({ sign, title, text, boat, children }: StoreTurnProps) => (
  <section className="iosr-turn">
    <div className="stack">
      <h2>
        <Sign is={sign} />
        {title}
      </h2>
      <p>{text}</p>
      {children}
    </div>
    <Hull frames={1} planks={1} paint={1} {...boat} />
  </section>
);
