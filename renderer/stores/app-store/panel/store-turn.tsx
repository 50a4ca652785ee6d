import type { ReactNode } from 'react';
import { Hull, type HullProps } from '../../../common/boat/hull.tsx';
import { Sign } from '../../../publishing/pieces/sign.tsx';
import type { SignKind } from '../../../publishing/rules/sign-kind.ts';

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
    <div className="pub-stack">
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
