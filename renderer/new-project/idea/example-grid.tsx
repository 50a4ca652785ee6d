import './example-grid.css';
import { onFirstClick } from '../../ui/controls/input/first-click.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { Pill } from '../../ui/lists/marks.tsx';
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
      <div>
        {examples.map((example) => (
          <button
            key={example.blueprint}
            type="button"
            className="example"
            onClick={onFirstClick(() => onStart(example))}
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
