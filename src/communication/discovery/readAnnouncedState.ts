import { hexToBytes } from '@noble/ciphers/utils.js';
import { LampColorMode } from '#/devices/lampColorMode';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { getBuildSetting } from '#/platform/buildSettings';
import { aesDecrypt } from '../framing/aes';
import { MessageType } from '../messages/commands';
import type { DeviceMessage } from '../messages/deviceMessage';

/** Announced by devices that don't publish their state. */
const NO_STATE = 'NA';

/**
 * Decrypts the state in a device's announcement, and returns it as the status message that the device would send.
 * Rejects if the key is wrong.
 */
export async function readAnnouncedState(
  state: string | undefined,
  aesKey: string,
): Promise<DeviceMessage | undefined> {
  if (!state || state === NO_STATE) return undefined;
  const ciphertext = Uint8Array.from(atob(state), (character) => character.charCodeAt(0));
  // There is no handshake before an announcement, so the initialisation vector is always the same.
  const iv = hexToBytes(getBuildSetting('ANNOUNCED_STATE_IV') ?? '');
  const { data } = await aesDecrypt(ciphertext, aesKey, iv);
  // Devices pad the last block with spaces or zeros.
  return toStatus(new TextDecoder().decode(data).replace(/[\s\0]+$/, ''));
}

function toStatus(text: string): DeviceMessage {
  const [power, mode, red, green, blue, temperature, percentage] = text.split(';');
  if (percentage === undefined) throw new Error('The announced state is incomplete');
  return {
    type: MessageType.STATUS,
    status: power === '1' ? DevicePowerStatus.ON : DevicePowerStatus.OFF,
    mode,
    ...(mode === LampColorMode.RGB && {
      color: { red: Number(red), green: Number(green), blue: Number(blue) },
    }),
    ...(mode === LampColorMode.CCT && { temperature: Number(temperature) }),
    brightness: { percentage: Number(percentage) },
  };
}
