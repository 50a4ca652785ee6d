import './menu.css';
import './select.css';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { classes } from '../controls/classes.ts';
import { Caret, Icon } from '../icons/icon.tsx';
import { EscapeCloser } from '../modal/escape-closer.tsx';
import { type MenuPlacement, selectKeyIndex, selectMenuPlacement, typeAheadIndex } from './select-keys.ts';

export interface SelectOption<Value> {
  value: Value;
  label: ReactNode;
  hint?: string;
}

export interface CustomSelectProps<Value> {
  value: Value;
  options: readonly SelectOption<Value>[];
  onChange: (value: Value) => void;
  ariaLabel?: string;
  placeholder?: ReactNode;
  disabled?: boolean;
  className?: string;
}

const typeAheadText = ({ label }: SelectOption<unknown>) => (typeof label === 'string' ? label : '');

export function CustomSelect<Value>(props: CustomSelectProps<Value>) {
  const { value, options, onChange, ariaLabel, placeholder, disabled, className } = props;
  const button = useRef<HTMLButtonElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  const [placement, setPlacement] = useState<MenuPlacement | null>(null);
  const [active, setActive] = useState(-1);
  const id = useId();
  const open = placement !== null;
  const selectedIndex = options.findIndex((option) => option.value === value);
  const selected = options[selectedIndex];

  const show = () => {
    if (disabled || !button.current) return;
    setPlacement(selectMenuPlacement(button.current.getBoundingClientRect(), window.innerHeight));
    setActive(selectedIndex);
  };
  const close = () => setPlacement(null);
  const choose = (index: number) => {
    const option = options[index];
    if (!option) return;
    close();
    button.current?.focus();
    if (option.value !== value) onChange(option.value);
  };

  useEffect(() => {
    if (!open) return;
    const isOurs = (target: EventTarget | null) =>
      target instanceof Node && (button.current?.contains(target) || menu.current?.contains(target));
    const closeElsewhere = (event: Event) => {
      if (!isOurs(event.target)) setPlacement(null);
    };
    const closeAlways = () => setPlacement(null);
    document.addEventListener('mousedown', closeElsewhere);
    document.addEventListener('scroll', closeElsewhere, true);
    window.addEventListener('resize', closeAlways);
    return () => {
      document.removeEventListener('mousedown', closeElsewhere);
      document.removeEventListener('scroll', closeElsewhere, true);
      window.removeEventListener('resize', closeAlways);
    };
  }, [open]);

  useEffect(() => {
    if (open && active >= 0) menu.current?.children[active]?.scrollIntoView({ block: 'nearest' });
  }, [open, active]);

  const press = (event: KeyboardEvent) => {
    if (disabled) return;
    const { key } = event;
    const isChoice = key === 'Enter' || key === ' ';
    if (!open) {
      if (!isChoice && key !== 'ArrowDown' && key !== 'ArrowUp') return;
      event.preventDefault();
      show();
    } else if (key === 'Tab') {
      close();
    } else if (isChoice) {
      event.preventDefault();
      choose(active);
    } else if (['ArrowDown', 'ArrowUp', 'Home', 'End'].includes(key)) {
      event.preventDefault();
      setActive(selectKeyIndex(key, active, options.length));
    } else if (key.length === 1 && !event.metaKey && !event.ctrlKey && !event.altKey) {
      setActive(typeAheadIndex(key, options.map(typeAheadText), active));
    }
  };

  return (
    <>
      <button
        ref={button}
        type="button"
        role="combobox"
        className={classes('btn tova-select', open && 'open', !selected && 'empty', className)}
        aria-haspopup="listbox"
        aria-expanded={open}
        aria-controls={open ? id : undefined}
        aria-activedescendant={open && active >= 0 ? `${id}-${active}` : undefined}
        aria-label={ariaLabel}
        disabled={disabled}
        onClick={open ? close : show}
        onKeyDown={press}
      >
        <span>{selected ? selected.label : placeholder}</span>
        <Caret />
      </button>
      {placement &&
        createPortal(
          <div
            ref={menu}
            id={id}
            className="tova-select-menu"
            role="listbox"
            aria-label={ariaLabel}
            style={{ ...placement, width: undefined, minWidth: placement.width }}
          >
            {options.map((option, index) => (
              // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the keys work on the button, which keeps the focus
              <div
                // biome-ignore lint/suspicious/noArrayIndexKey: values may be anything, and the list is redrawn as a whole
                key={index}
                id={`${id}-${index}`}
                className={classes(
                  'tova-select-option',
                  option === selected && 'on',
                  index === active && 'active',
                )}
                role="option"
                aria-selected={option === selected}
                onMouseMove={() => setActive(index)}
                onMouseDown={(event) => event.preventDefault()}
                onClick={() => choose(index)}
              >
                <span className="tick">{option === selected && <Icon name="tick" />}</span>
                {option.label}
                {option.hint && <small>{option.hint}</small>}
              </div>
            ))}
            <EscapeCloser onClose={close} />
          </div>,
          document.body,
        )}
    </>
  );
}
