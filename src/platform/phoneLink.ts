import { type BirpcReturn, createBirpc } from 'birpc';
import { Packr } from 'msgpackr';
import type { PhoneCalls, PhoneEvents } from '../../phone/calls';
import { createEmitter, type Emitter } from './emitter';

/** A pipe for whole messages to the phone process. */
export interface PhoneChannel {
  send(message: Uint8Array): void;
  onMessage(handler: (message: Uint8Array) => void): void;
  onClose(handler: () => void): void;
}

export type PhoneLinkState = 'connecting' | 'connected' | 'lost' | 'taken-over';

/** The phone went away, so nothing is known of what was asked. */
export class PhoneLostError extends Error {
  override name = 'PhoneLostError';
  constructor() {
    super('The phone is not connected');
  }
}

type Phone = BirpcReturn<PhoneCalls, PhoneEvents>;

const messages = new Packr({ useRecords: false, moreTypes: true });

export const phoneEvents: { [K in keyof PhoneEvents]: Emitter<Parameters<PhoneEvents[K]>> } = {
  tcpAccepted: createEmitter(),
  tcpData: createEmitter(),
  tcpClosed: createEmitter(),
  udpMessage: createEmitter(),
  udpClosed: createEmitter(),
  downloadProgress: createEmitter(),
  mdnsFound: createEmitter(),
  networkChanged: createEmitter(),
  takenOver: createEmitter(),
};

const stateChanges = createEmitter<[PhoneLinkState]>();
const arrivals = createEmitter<[Phone]>();
let state: PhoneLinkState = 'connecting';
let current: Phone | null = null;

function setState(next: PhoneLinkState) {
  if (state === next) return;
  state = next;
  stateChanges.emit(next);
}

export const phoneLink = {
  get state() {
    return state;
  },
  /** Tells every later change of the link's state; returns the function that stops it. */
  onStateChange: stateChanges.listen,

  /** Speaks with the phone over this channel from now on. */
  attach(channel: PhoneChannel) {
    const handlers = Object.fromEntries(
      Object.entries(phoneEvents).map(([name, emitter]) => [
        name,
        emitter.emit as (...args: unknown[]) => void,
      ]),
    ) as unknown as PhoneEvents;
    const phone = createBirpc<PhoneCalls, PhoneEvents>(handlers, {
      post: (message: Uint8Array) => channel.send(message),
      on: (handler) => channel.onMessage(handler),
      serialize: (message) => messages.pack(message),
      deserialize: (message) => messages.unpack(message),
      // Every call carries its own limit where it needs one; a listening server has none.
      timeout: -1,
    });
    channel.onClose(() => {
      phone.$close(new PhoneLostError());
      if (current !== phone) return;
      current = null;
      if (state !== 'taken-over') setState('lost');
    });
    current = phone;
    setState('connected');
    arrivals.emit(phone);
  },
};

phoneEvents.takenOver.listen(() => setState('taken-over'));

/**
 * Asks the phone. Before the first connection a call waits for it; once the phone
 * is lost a call fails at once with a `PhoneLostError`.
 */
export async function callPhone<K extends keyof PhoneCalls>(
  name: K,
  ...args: Parameters<PhoneCalls[K]>
): Promise<Awaited<ReturnType<PhoneCalls[K]>>> {
  const phone = current ?? (await waitForFirstConnection());
  return (phone.$call as (name: string, ...args: unknown[]) => Promise<Awaited<ReturnType<PhoneCalls[K]>>>)(
    name,
    ...args,
  );
}

function waitForFirstConnection(): Promise<Phone> {
  if (state !== 'connecting') return Promise.reject(new PhoneLostError());
  return new Promise((resolve) => {
    const stop = arrivals.listen((phone) => {
      stop();
      resolve(phone);
    });
  });
}

let lastId = 0;
/** A fresh id for a socket, server or request of this page. */
export const nextPhoneId = () => ++lastId;
