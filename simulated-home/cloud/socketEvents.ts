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

/** A handler for apps that have registered, and only for what they publish of their own account. */
const forPublisher =
  <T>(
    schema: z.ZodType<T>,
    handle: (
      payload: T,
      given: { account: Account; tell: (event: string, payload: unknown) => void; cloud: Cloud },
    ) => void,
  ): SocketHandler =>
  (socket, payload, cloud, { echo, again }) => {
    const { customerId } = Published.parse(payload);
    const account = cloud.data.value.accounts.find(({ smoId }) => smoId === customerId);
    if (!account || !socket.rooms.has(customerId)) return;
    const hearers = (echo ? cloud.io : socket).to(customerId);
    const tell = (event: string, news: unknown) => {
      hearers.emit(event, news);
      if (again) setTimeout(() => hearers.emit(event, news), again).unref();
    };
    handle(schema.parse(payload), { account, tell, cloud });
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
    forPublisher(DeviceStates, (states, { tell }) => {
      tell('syncDeviceState', states);
    }),
  ],
  [
    'publishSettings',
    forPublisher(SettingsChange, (change, { account, tell, cloud }) => {
      mergeSettings(cloud, account, change);
      tell('syncSettings', change);
    }),
  ],
  [
    'publishEffects',
    forPublisher(z.object({ effects: AnyEffects }), ({ effects }, { account, tell, cloud }) => {
      cloud.data.change(() => {
        account.effects = effects;
      });
      tell('syncEffects', effects);
    }),
  ],
]);
