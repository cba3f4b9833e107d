import type { Socket } from 'socket.io';
import { z } from 'zod';
import type { Fault } from '../server/faults.ts';
import type { Cloud } from './cloud.ts';
import type { Account } from './cloudData.ts';
import { AnyEffects } from './services/effectRoutes.ts';
import { mergeSettings, SettingsChange } from './services/settings.ts';

type Delivery = Pick<Fault, 'echo' | 'again'>;
type SocketHandler = (socket: Socket, payload: unknown, cloud: Cloud, delivery: Delivery) => void;

const Published = z.looseObject({ customerId: z.string() });
const DeviceStates = z.object({
  deviceState: z.array(z.object({ deviceId: z.string(), state: z.record(z.string(), z.unknown()) })),
});

/** Wraps a handler for data that an app publishes to its account. Apps that aren't registered for it are ignored. */
const forPublisher =
  <T>(
    schema: z.ZodType<T>,
    handle: (
      payload: T,
      context: { account: Account; notify: (event: string, payload: unknown) => void; cloud: Cloud },
    ) => void,
  ): SocketHandler =>
  (socket, payload, cloud, { echo, again }) => {
    const { customerId } = Published.parse(payload);
    const account = cloud.data.value.accounts.find(({ smoId }) => smoId === customerId);
    if (!account || !socket.rooms.has(customerId)) return;
    const receivers = (echo ? cloud.io : socket).to(customerId);
    const notify = (event: string, data: unknown) => {
      receivers.emit(event, data);
      if (again) setTimeout(() => receivers.emit(event, data), again).unref();
    };
    handle(schema.parse(payload), { account, notify, cloud });
  };

/**
 * The handlers of events that apps send over the WebSocket. All apps of an account are in the same Socket.IO room,
 * which is named after the account's customer id.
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
    forPublisher(DeviceStates, (states, { notify }) => {
      notify('syncDeviceState', states);
    }),
  ],
  [
    'publishSettings',
    forPublisher(SettingsChange, (change, { account, notify, cloud }) => {
      mergeSettings(cloud, account, change);
      notify('syncSettings', change);
    }),
  ],
  [
    'publishEffects',
    forPublisher(z.object({ effects: AnyEffects }), ({ effects }, { account, notify, cloud }) => {
      cloud.data.change(() => {
        account.effects = effects;
      });
      notify('syncEffects', effects);
    }),
  ],
]);
