import type { DeviceMessage } from '#/communication/clients/deviceClient';
import type { ConnectionStatus } from '#/communication/connections/connection';
import type { RGBColor } from '#/core/colors/colors';
import { rgbToHex } from '#/core/colors/colorTexts';
import { DefaultRGBColor } from '#/devices/defaults';
import { LampColorMode } from '#/devices/lampColorMode';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { ActiveSceneTraitId, ColorTraitId } from '#/devices/products/traitIds';
import { useDeviceMode } from '../lamps/lampMode';
import { useScenesColor } from '../lamps/scenes';
import { useDeviceState, useDeviceStateSelector } from '../useDeviceState';
import { StatusButton, type StatusLook } from './StatusButton';
import { useFadeEffect } from './useFadeEffect';

const { ON, OFF } = DevicePowerStatus;

export interface DeviceStatusControlProps {
  localDeviceId: string;
  connectionStatus?: ConnectionStatus;
}

export function LampStatusControl({ localDeviceId, connectionStatus }: DeviceStatusControlProps) {
  const [status, setStatus] = useFadeEffect(localDeviceId);
  const isOn = status === ON;
  return (
    <StatusButton
      look="power"
      connectionStatus={connectionStatus}
      isOn={isOn}
      onPress={() => setStatus(isOn ? OFF : ON)}
    />
  );
}

/** Its button shines in the colour of the shield. */
export function LedShieldStatusControl({ localDeviceId, connectionStatus }: DeviceStatusControlProps) {
  const [status, setStatus] = useFadeEffect(localDeviceId);
  const [mode] = useDeviceMode(localDeviceId);
  const color = useDeviceStateSelector<RGBColor>(localDeviceId, ColorTraitId, DefaultRGBColor);
  const sceneColor = useScenesColor(useDeviceStateSelector<string>(localDeviceId, ActiveSceneTraitId));
  const isOn = status === ON;
  return (
    <StatusButton
      look="tintedPower"
      connectionStatus={connectionStatus}
      isOn={isOn}
      tint={mode === LampColorMode.SCENE ? sceneColor : rgbToHex(color)}
      onPress={() => setStatus(isOn ? OFF : ON)}
    />
  );
}

interface TraitStatusControlProps extends DeviceStatusControlProps {
  traitId: string;
  look: StatusLook;
  /** Goes along with either state. */
  additional?: DeviceMessage;
}

/** For what one property alone switches. */
export function TraitStatusControl(props: TraitStatusControlProps) {
  const { localDeviceId, connectionStatus, traitId, look, additional } = props;
  const [status, setStatus] = useDeviceState<string | undefined>(localDeviceId, traitId, undefined);
  const isOn = status === ON;
  return (
    <StatusButton
      look={look}
      connectionStatus={connectionStatus}
      isOn={isOn}
      onPress={() => void setStatus(isOn ? OFF : ON, additional)}
    />
  );
}
