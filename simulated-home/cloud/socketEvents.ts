import type { Socket } from 'socket.io';
import { z } from 'zod';
import type { Cloud } from './cloud.ts';
import type { Account } from './cloudData.ts';
import { AnyEffects } from './services/effectRoutes.ts';
import { mergeSettings, SettingsChange } from './services/settings.ts';

type SocketHandler = (socket: Socket, payload: unknown, cloud: Cloud, isEchoed: boolean) => void;

const Published = z.looseObject({ customerId: z.string() });
const DeviceStates = z.object({
  deviceState: z.array(z.object({ deviceId: z.string(), state: z.record(z.string(), z.unknown()) })),
});

/** A handler for apps that have registered, and only for what they publish of their own account. */
const forPublisher =
  <T>(
    schema: z.ZodType<T>,
    handle: (
      payload: T,
      given: { account: Account; hearers: ReturnType<Socket['to']>; cloud: Cloud },
    ) => void,
  ): SocketHandler =>
  (socket, payload, cloud, isEchoed) => {
    const { customerId } = Published.parse(payload);
    const account = cloud.data.value.accounts.find(({ smoId }) => smoId === customerId);
    if (!account || !socket.rooms.has(customerId)) return;
    const hearers = (isEchoed ? cloud.io : socket).to(customerId);
    handle(schema.parse(payload), { account, hearers, cloud });
  };

/**
 * What the cloud does when an app sends this event over its websocket. The apps of an account are
 * in the room that is named by its customer id.
 */
export const socketEvents = new Map<string, SocketHandler>([
  [
    'register',
    (socket, customerId, { data }) => {
      for (const room of socket.rooms) if (room !== socket.id) socket.leave(room);
      const account = data.value.accounts.find(({ smoId }) => smoId === customerId);
      if (account) socket.join(account.smoId);
    },
  ],
  [
    'publishState',
    forPublisher(DeviceStates, (states, { hearers }) => {
      hearers.emit('syncDeviceState', states);
    }),
  ],
  [
    'publishSettings',
    forPublisher(SettingsChange, (change, { account, hearers, cloud }) => {
      mergeSettings(cloud, account, change);
      hearers.emit('syncSettings', change);
    }),
  ],
  [
    'publishEffects',
    forPublisher(z.object({ effects: AnyEffects }), ({ effects }, { account, hearers, cloud }) => {
      cloud.data.change(() => {
        account.effects = effects;
      });
      hearers.emit('syncEffects', effects);
    }),
  ],
]);
