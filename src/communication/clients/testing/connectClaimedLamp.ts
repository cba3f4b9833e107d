import { vi } from 'vitest';
import { envelope } from '../../framing/packet';
import type { DeviceMessage } from '../../messages/deviceMessage';
import { DisconnectReason } from '../disconnectReason';
import { connectOverTcp, lamp } from './connectOverTcp';

/**
 * Connects a device that claims to be the user's lamp. With `hasWrongKey`, it encrypts its messages with another key
 * than the lamp's.
 */
export function connectClaimedLamp({ hasWrongKey = false } = {}) {
  const onAuthenticated = vi.fn();
  const record = hasWrongKey ? { ...lamp, aesKey: 'ff'.repeat(16) } : lamp;
  const { socket, sendFromDevice, shownStates, disconnectReasons } = connectOverTcp(record, {
    onAuthenticated,
  });
  return {
    async sendUnencrypted(message: DeviceMessage): Promise<void> {
      socket.receive(envelope(JSON.stringify(message)));
      await vi.advanceTimersByTimeAsync(0);
    },
    /** Sends all contents at the same moment. */
    sendEncrypted: (...contents: (DeviceMessage | number)[]) =>
      sendFromDevice(...(contents as DeviceMessage[])),

    shownStates,
    /** Returns how often the app has accepted the device as the user's lamp. */
    timesAccepted: () => onAuthenticated.mock.calls.length,
    /** Returns the reasons for which the app has ended the connection, such as "ENCRYPTION_FAIL". */
    disconnectReasons: () => disconnectReasons().map((reason) => DisconnectReason[reason ?? -1]),
    isConnected: () => !socket.isClosed,
  };
}
