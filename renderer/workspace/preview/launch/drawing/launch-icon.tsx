import './launch-icon.css';
import type { DeviceOs } from '../../frames/devices.ts';
import type { IconModel } from '../launch-model.ts';

/** An app's icon, masked as the platform masks it. */
export function LaunchIcon({ icon, skin, size }: { icon: IconModel; skin: DeviceOs; size: number }) {
  return (
    <span className={`lp-icon ${skin} ${icon.kind}`} style={{ '--size': `${size}px`, ...colorsOf(icon) }}>
      {icon.kind === 'image' && <img src={icon.src} alt="" />}
      {icon.kind === 'adaptive' && icon.backgroundImage && <img src={icon.backgroundImage} alt="" />}
      {icon.kind === 'adaptive' && <img src={icon.foreground} alt="" />}
      {icon.kind === 'placeholder' && icon.letter}
    </span>
  );
}

function colorsOf(icon: IconModel) {
  if (icon.kind === 'placeholder') return { background: icon.background, color: icon.foreground };
  return { background: icon.kind === 'adaptive' ? icon.backgroundColor : '#ffffff' };
}
