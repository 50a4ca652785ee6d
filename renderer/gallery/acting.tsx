import { useRef, useState } from 'react';
import { Button, type ButtonProps, IconButton, LinkButton } from '../ui/controls/button.tsx';
import { Segments, Tabs } from '../ui/controls/choices.tsx';
import { Check, SettingRow, TextArea, TextField, ToggleSwitch } from '../ui/controls/field.tsx';
import { useAction } from '../ui/hooks/use-action.ts';
import { Caret } from '../ui/icons/icon.tsx';
import { useT } from '../ui/language/locale.ts';
import { Progress, Steps } from '../ui/lists/steps.tsx';
import { MenuItem, Popover } from '../ui/menus/menu.tsx';
import { CustomSelect } from '../ui/menus/select.tsx';
import { confirm } from '../ui/modal/confirm.tsx';
import { galleryMessages } from './words.ts';

const looks: [NonNullable<ButtonProps['look']>, string][] = [
  ['primary', 'goLive'],
  ['soft', 'create'],
  ['plain', 'restore'],
  ['ghost', 'manage'],
  ['danger', 'remove'],
];

export function Buttons() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('buttons')}</h2>
      <table className="looks">
        <thead>
          <tr>
            {['atRest', 'focused', 'off', 'working'].map((state) => (
              <th key={state}>{t(state)}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {looks.map(([look, word]) => (
            <tr key={look}>
              {[{}, { className: 'focused' }, { disabled: true }, { busy: true }].map((state) => (
                <td key={JSON.stringify(state)}>
                  <Button look={look} {...state}>
                    {t(word)}
                  </Button>
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      <div className="line">
        <Button look="primary" size="large">
          {t('first')}
        </Button>
        <Button look="primary">
          {t('goLive')}
          <i className="attn-dot" />
        </Button>
      </div>
      <div className="line">
        <Button size="small" icon="upload">
          {t('upload')}
        </Button>
        <IconButton icon="refresh" title={t('refresh')} />
        <IconButton icon="hideChat" title={t('hideChat')} aria-pressed />
        <LinkButton>{t('addKey')}</LinkButton>
        <LinkButton look="quiet">{t('rollBack')}</LinkButton>
        <LinkButton look="danger">{t('remove')}</LinkButton>
      </div>
    </section>
  );
}

export function Fields() {
  const t = useT(galleryMessages);
  const [memory, setMemory] = useState(() => t('memoryText'));
  const [on, setOn] = useState([true, false]);
  const set = (index: number) => (next: boolean) => setOn(on.with(index, next));
  return (
    <section>
      <h2>{t('fields')}</h2>
      <div className="stack">
        <TextField label={t('address')} defaultValue="kiln-street" help={t('addressHelp')} />
        <TextField label={t('mail')} defaultValue="nina@kilnstreet" error={t('mailError')} />
        <TextField aria-label={t('name')} placeholder={t('name')} disabled />
        <TextArea
          label={t('memory')}
          rows={2}
          counter
          maxLength={4000}
          value={memory}
          onChange={(event) => setMemory(event.target.value)}
        />
      </div>
      <div className="line">
        <Check defaultChecked>{t('desktop')}</Check>
        <Check>{t('phone')}</Check>
        <Check disabled>{t('game')}</Check>
      </div>
      <SettingRow label={t('usageCard')}>
        <ToggleSwitch on={on[0] === true} onChange={set(0)} label={t('usageCard')} />
      </SettingRow>
      <SettingRow label={t('visitors')} hint={t('visitorsHint')}>
        <ToggleSwitch on={on[1] === true} onChange={set(1)} label={t('visitors')} />
      </SettingRow>
    </section>
  );
}

export function PermissionSelect() {
  const t = useT(galleryMessages);
  const [permission, setPermission] = useState('edits');
  return (
    <CustomSelect
      ariaLabel={t('permission')}
      className="wide"
      value={permission}
      onChange={setPermission}
      options={[
        { value: 'ask', label: t('askFirst') },
        { value: 'edits', label: t('edits') },
        { value: 'all', label: t('never'), hint: t('withCare') },
      ]}
    />
  );
}

export function Choosing() {
  const t = useT(galleryMessages);
  const [tab, setTab] = useState('online');
  const [screen, setScreen] = useState('pc');
  const [kind, setKind] = useState('phone');
  return (
    <section>
      <h2>{t('choosing')}</h2>
      <div className="stack">
        <PermissionSelect />
        <Tabs
          label={t('manage')}
          value={tab}
          onChange={setTab}
          choices={['online', 'database', 'domain', 'settings'].map((value) => ({ value, label: t(value) }))}
        />
      </div>
      <div className="line">
        <Segments
          label={t('desktop')}
          value={screen}
          onChange={setScreen}
          choices={[
            { value: 'pc', label: 'PC' },
            { value: 'h5', label: 'H5' },
          ]}
        />
        <Segments
          label={t('type')}
          value={kind}
          onChange={setKind}
          choices={[
            { value: 'globe', label: t('website'), icon: 'globe' },
            { value: 'phone', label: 'App', icon: 'phone' },
            { value: 'game', label: t('game'), icon: 'game' },
          ]}
        />
      </div>
    </section>
  );
}

export function MenuExample() {
  const t = useT(galleryMessages);
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  const work = useAction(() => new Promise((resolve) => setTimeout(resolve, 2000)));
  return (
    <section>
      <h2>{t('menu')}</h2>
      <Button
        ref={button}
        busy={work.busy}
        aria-haspopup="menu"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        {t('menu')}
        <Caret open />
      </Button>
      <Popover anchor={button} open={open} onClose={close} role="menu" label={t('menu')}>
        <MenuItem icon="pointer" onSelect={() => {}}>
          {t('pointAt')}
        </MenuItem>
        <MenuItem icon="qr" onSelect={work.run}>
          {t('onPhone')}
        </MenuItem>
        <MenuItem icon="external" disabled onSelect={() => {}}>
          {t('inBrowser')}
        </MenuItem>
        <MenuItem icon="expand" end="Esc" onSelect={() => {}}>
          {t('fullWindow')}
        </MenuItem>
        <hr />
        <MenuItem
          icon="trash"
          onSelect={() =>
            confirm({ title: t('deleteProduct'), body: t('deletedText'), ok: t('remove'), danger: true })
          }
        >
          {t('deleteProduct')}
        </MenuItem>
      </Popover>
    </section>
  );
}

export function StepsExample() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('steps')}</h2>
      <Steps
        steps={[
          { label: t('fetching'), state: 'done' },
          { label: t('looking'), state: 'done', note: 'Next.js' },
          { label: t('installing'), state: 'now', note: t('packages') },
          { label: t('opening'), state: 'todo' },
        ]}
      />
      <Progress value={0.62} label={t('installing')} />
    </section>
  );
}
