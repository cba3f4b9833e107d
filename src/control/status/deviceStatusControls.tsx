/*
 * Turns a device's reported status into an on/off button, and a press into the opposite status.
 * LampStatusControl reads and sends the status through useFadeEffect, which may add a fade time,
 * and LedShieldStatusControl wraps it with a tinted look. TraitStatusControl does the same through
 * useDeviceState, for devices whose switch is the property `traitId`.
 */
import type { ConnectionStatus } from '#/communication/connections/connection';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { rgbToHex } from '#/core/colors/colorTexts';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { useShieldColor } from '../lamps/useLampColor';
import { useDeviceState } from '../useDeviceState';
import { StatusButton, type StatusLook } from './StatusButton';
import { useFadeEffect } from './useFadeEffect';

const { ON, OFF } = DevicePowerStatus;

export interface DeviceStatusControlProps {
  localDeviceId: string;
  connectionStatus?: ConnectionStatus;
}

interface LampStatusControlProps extends DeviceStatusControlProps {
  look?: StatusLook;
  tint?: string;
}

/**
 * `tint` and `connectionStatus` reach StatusButton through the rest props.
 */
export function LampStatusControl({ localDeviceId, look = 'power', ...button }: LampStatusControlProps) {
  const [status, setStatus] = useFadeEffect(localDeviceId);
  // A lamp that has reported no status counts as off, so a press sends ON.
  const isOn = status === ON;
  return <StatusButton {...button} look={look} isOn={isOn} onPress={() => setStatus(isOn ? OFF : ON)} />;
}

export const LedShieldStatusControl = (device: DeviceStatusControlProps) => (
  <LampStatusControl {...device} look="tintedPower" tint={rgbToHex(useShieldColor(device.localDeviceId))} />
);

interface TraitStatusControlProps extends DeviceStatusControlProps {
  traitId: string;
  look: StatusLook;
  /** More fields to send when the device is switched on or off. */
  additional?: DeviceMessage;
}

/** A button for devices that are switched by a single property. */
export function TraitStatusControl(props: TraitStatusControlProps) {
  const { localDeviceId, connectionStatus, traitId, look, additional } = props;
  // Until the device reports this property, the status is undefined, which isn't ON, so a press
  // switches on.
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
