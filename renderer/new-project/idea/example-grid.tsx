import './example-grid.css';
import { Icon } from '../../common/icons/icon.tsx';
import { Pill } from '../../common/lists/marks.tsx';
import type { Example } from './examples.ts';

interface ExampleGridProps {
  title: string;
  examples: readonly Example[];
  onStart: (example: Example) => void;
}

export function ExampleGrid({ title, examples, onStart }: ExampleGridProps) {
  return (
    <section className="examples" aria-label={title}>
      <h2>{title}</h2>
      <div style={{ '--columns': examples.length % 3 === 0 ? 3 : 2 }}>
        {examples.map((example) => (
          <button
            key={example.blueprint}
            type="button"
            className="example"
            // The second half of a double click was meant for what stood here before.
            onClick={({ detail }) => detail < 2 && onStart(example)}
          >
            <Icon name={example.icon} size={22} />
            <b>{example.title}</b>
            <Pill>{example.tag}</Pill>
            <small>{example.desc}</small>
          </button>
        ))}
      </div>
    </section>
  );
}
