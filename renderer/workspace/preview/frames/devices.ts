import { readStored, writeStored } from '../../../ui/hooks/stored.ts';
import { makeStore, useStore } from '../../../ui/store.ts';

export type DeviceOs = 'ios' | 'android';

/** A phone's screen in CSS pixels. The id is stored, so it stays when the name moves on to a newer model. */
export interface PreviewDevice {
  id: string;
  name: string;
  /** Models of the same size. */
  also?: readonly string[];
  w: number;
  h: number;
}

const usualDevice = { id: 'iphone-15', name: 'iPhone 16', also: ['iPhone 15'], w: 393, h: 852 };

export const previewDevices: readonly PreviewDevice[] = [
  { id: 'iphone-se', name: 'iPhone SE', w: 375, h: 667 },
  usualDevice,
  { id: 'iphone-17', name: 'iPhone 17', also: ['iPhone 17 Pro', '16 Pro'], w: 402, h: 874 },
  { id: 'iphone-air', name: 'iPhone Air', w: 420, h: 912 },
  { id: 'iphone-15-pro-max', name: 'iPhone 16 Plus', also: ['iPhone 15 Pro Max'], w: 430, h: 932 },
  { id: 'iphone-17-pro-max', name: 'iPhone 17 Pro Max', also: ['iPhone 16 Pro Max'], w: 440, h: 956 },
  { id: 'pixel-8', name: 'Pixel 9', also: ['Pixel 8'], w: 412, h: 915 },
  { id: 'galaxy-s24', name: 'Galaxy S25', also: ['Galaxy S24'], w: 360, h: 780 },
  { id: 'xiaomi-14', name: 'Xiaomi 14', w: 393, h: 873 },
  { id: 'android-360', name: 'OPPO / vivo / Redmi', w: 360, h: 800 },
];

export const deviceOs = (id: string): DeviceOs => (id.startsWith('iphone') ? 'ios' : 'android');

const deviceKey = 'tova.previewDevice';
const deviceId = makeStore(readStored(deviceKey));

export function chooseDevice(id: string): void {
  deviceId.set(id);
  writeStored(deviceKey, id);
}

export const useDevice = (): PreviewDevice =>
  useStore(deviceId, (chosen) => previewDevices.find(({ id }) => id === chosen) ?? usualDevice);
