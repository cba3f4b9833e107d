import { io, type Socket } from 'socket.io-client';
import { expect } from 'vitest';
import { createCaller } from '../../testing/createCaller.ts';
import { startSimulatedHome } from '../../testing/startSimulatedHome.ts';

/** A phone that keeps a channel to the cloud. */
export interface ConnectedPhone {
  socket: Socket;
  /** All events that the phone has received. */
  received: [event: string, payload: unknown][];
  /** Publishes a change to the demo account, such as `publish('publishSettings', { rooms })`. */
  publish(event: string, change: object): void;
  /** Changes the account whose events the phone gets. */
  register(customerId: string): Promise<void>;
}

/** Starts a home with a cloud to which phones can connect. */
export async function startCloudForPhones() {
  const home = await startSimulatedHome();
  const { cloud } = home;
  const call = await createCaller(cloud).logIn(cloud.demoAccount);
  const demoCustomer = call.account.user.smoId;
  const sockets: Socket[] = [];

  return {
    ...home,
    /** Sends a request to the cloud with the demo account. */
    call,
    readSettings: async () => (await call('GET /settings')).body,

    /** Connects a phone. By default, it gets the events of the demo account. */
    async connectPhone(customerId = demoCustomer): Promise<ConnectedPhone> {
      const socket = io(cloud.url, { transports: ['websocket'], forceNew: true });
      sockets.push(socket);
      const received: ConnectedPhone['received'] = [];
      socket.onAny((event, payload) => received.push([event, payload]));
      await new Promise<void>((resolve) => socket.once('connect', resolve));
      const phone: ConnectedPhone = {
        socket,
        received,
        publish: (event, change) => void socket.emit(event, { customerId: demoCustomer, ...change }),
        async register(id) {
          const registrations = cloud.journal.list('register').length;
          socket.emit('register', id);
          await expect.poll(() => cloud.journal.list('register')).toHaveLength(registrations + 1);
        },
      };
      await phone.register(customerId);
      return phone;
    },
    async close() {
      for (const socket of sockets) socket.close();
      await home.close();
    },
  };
}

export type CloudForPhones = Awaited<ReturnType<typeof startCloudForPhones>>;
