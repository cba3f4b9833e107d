import { once } from 'node:events';
import { pack, unpack } from 'msgpackr';
import { onTestFinished } from 'vitest';
import type { PhoneWithApp } from './startPhoneWithApp.ts';

/** Packs a call for the phone. Messages have fields with one letter, and the type "q" is a call. */
export const packCall = ({ id, method, args }: { id?: string; method?: string; args?: unknown }) =>
  pack({ t: 'q', i: id, m: method, a: args });

/** Opens a page of the app, which is connected to the phone until the test ends. */
export async function openPage(phone: PhoneWithApp, name: string) {
  const socket = phone.connect(name);
  onTestFinished(() => socket.terminate());
  await once(socket, 'open');

  async function receive() {
    const [bytes] = await once(socket, 'message');
    const { i: id, m: method, a: args, r: result } = unpack(bytes);
    return { id, method, args, result };
  }

  return {
    send: (message: string | Buffer) => socket.send(message),
    /** Resolves to the next event from the phone. */
    async nextEvent(): Promise<{ method: string; args: unknown[] }> {
      const { method, args } = await receive();
      return { method, args };
    },
    /** Calls a method of the phone, and resolves to its result. */
    async call(method: string, ...args: unknown[]): Promise<unknown> {
      socket.send(packCall({ id: 'any-call', method, args }));
      const { id, result } = await receive();
      if (id !== 'any-call') throw new Error('The phone has sent something else than an answer');
      return result;
    },
    /** From now on, the page doesn't react, not even if the phone closes the connection. */
    freeze: () => socket.pause(),
    disconnect: () => socket.terminate(),
  };
}
