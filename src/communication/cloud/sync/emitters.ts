import { type CustomerId, getAccountToken } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { SocketEvents } from '../../socketEvents';
import type { SettingsPart } from '../document/settingsDocument';
import { completeSettings } from '../document/settingsRecords';
import { socket } from '../socket/socket';

/** Sends some fields of the settings to the account's other phones, and to the cloud. */
export const webSocketSnycDataEmitter = (customerId: CustomerId, settings: SettingsPart) =>
  socket.emit(SocketEvents.PUBLISH_SETTINGS, {
    customerId,
    ...completeSettings(getAccountToken(getState()), settings),
  });

export const webSocketEffectEmitter = (customerId: CustomerId, effects: readonly Effect[]) =>
  socket.emit(SocketEvents.PUBLISH_EFFECTS, { customerId, effects });
