import { getProfile } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import type { DeviceState } from '../messages/deviceState';
import { expectOwnEcho } from '../pendingCommands/ownEchoes';
import { SocketEvents } from '../socketEvents';
import type { StateChannel } from './clientOptions';

/** Sends a device's state to the account's other phones, whether the user has set it or the device has reported it. */
export function publishState(channel: StateChannel, deviceId: string, state: DeviceState): void {
  const { smoId: customerId } = getProfile(getState());
  const sentState = { ...state };
  expectOwnEcho(deviceId, sentState);
  channel.emit(SocketEvents.PUBLISH_STATE, { customerId, deviceState: [{ deviceId, state: sentState }] });
}
