import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import type { LampColorMode } from '#/devices/lampColorMode';
import type { LampPreset } from './presetsSlice';

export interface PresetCircleProps extends LampPreset {
  presetIndex: number;
  /** The label for screen readers. */
  name?: string;
}

export const withMode = (brightness: LampPreset['brightness'], mode: LampColorMode | false): DeviceMessage =>
  mode ? { brightness, mode } : { brightness };
