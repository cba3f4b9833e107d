import type { Effect } from '#/devices/effects/effect';
import { SocketEvents } from '../../socketEvents';
import type { SettingsPart } from '../api/settingsDocument';
import { socket } from '../socket/socket';

/** Tells the account's other phones, and the cloud, some fields of the settings. False while nobody hears it. */
export function webSocketSnycDataEmitter(customerId: string, settings: SettingsPart): boolean {
  socket.emit(SocketEvents.PUBLISH_SETTINGS, { customerId, ...settings });
  return socket.connected;
}

export const webSocketEffectEmitter = (customerId: string, effects: readonly Effect[]): void => {
  socket.emit(SocketEvents.PUBLISH_EFFECTS, { customerId, effects });
};
