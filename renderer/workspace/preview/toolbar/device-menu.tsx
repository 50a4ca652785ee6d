import { Fragment } from 'react';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Caret, Icon } from '../../../ui/icons/icon.tsx';
import { listed } from '../../../ui/labels/listed.ts';
import { useT } from '../../../ui/language/locale.ts';
import { MenuItem } from '../../../ui/menus/menu.tsx';
import { ToolbarMenu } from '../../../ui/menus/toolbar-menu.tsx';
import { chooseDevice, deviceOs, previewDevices, useDevice } from '../frames/devices.ts';
import { replayLaunch } from '../launch/launch-switches.ts';

const groups = Map.groupBy(previewDevices, ({ id }) => (deviceOs(id) === 'ios' ? 'iPhone' : 'Android'));

export function DeviceMenu({ app }: { app: boolean }) {
  const t = useT(workspaceMessages);
  const chosen = useDevice();
  const label = (
    <>
      <Icon name="phone" size={16} />
      <span className="cut">{chosen.name}</span>
      <Caret open />
    </>
  );
  return (
    <>
      <ToolbarMenu className="device-menu" label={label} title={t('preview.phoneSize')} width={312}>
        {[...groups].map(([heading, devices]) => (
          <Fragment key={heading}>
            <p>{heading}</p>
            {devices.map(({ id, name, also, w, h }) => (
              <MenuItem
                key={id}
                checked={id === chosen.id}
                end={`${w} × ${h}`}
                onSelect={() => chooseDevice(id)}
              >
                {name}
                {also && <small className="also">{t('preview.sameSize', { models: listed(also) })}</small>}
              </MenuItem>
            ))}
          </Fragment>
        ))}
      </ToolbarMenu>
      {app && (
        <Button
          look="ghost"
          size="small"
          icon="play"
          className="lp-play"
          title={t('launch.playTitle')}
          aria-label={t('launch.play')}
          onClick={replayLaunch}
        >
          <span className="tb-label">{t('launch.play')}</span>
        </Button>
      )}
    </>
  );
}
