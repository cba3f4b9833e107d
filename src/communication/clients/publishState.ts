import { getProfile } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import type { DeviceState } from '../messages/deviceState';
import { noteOwnWord } from '../orders/ownWords';
import { SocketEvents } from '../socketEvents';
import type { StateChannel } from './clientOptions';

/** Tells the account's other phones what was asked of a device, or what it has said. */
export function publishState(channel: StateChannel, deviceId: string, state: DeviceState): void {
  const { smoId: customerId } = getProfile(getState());
  const word = { ...state };
  noteOwnWord(deviceId, word);
  channel.emit(SocketEvents.PUBLISH_STATE, { customerId, deviceState: [{ deviceId, state: word }] });
}
