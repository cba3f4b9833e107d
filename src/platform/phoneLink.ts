import { type BirpcReturn, createBirpc } from 'birpc';
import { Packr } from 'msgpackr';
import type { PhoneCalls, PhoneEvents } from '../../phone/calls';
import { createEmitter, type Emitter } from './emitter';

/** A connection to the phone process that transfers whole messages. */
export interface PhoneChannel {
  send(message: Uint8Array): void;
  onMessage(handler: (message: Uint8Array) => void): void;
  onClose(handler: () => void): void;
  close(): void;
}

export type PhoneLinkState = 'connecting' | 'connected' | 'lost' | 'taken-over';

/** Thrown if the connection to the phone was lost. The outcome of the call is then unknown. */
export class PhoneLostError extends Error {
  override name = 'PhoneLostError';
  constructor() {
    super('The phone is not connected');
  }
}

export const phoneEvents: { [K in keyof PhoneEvents]: Emitter<Parameters<PhoneEvents[K]>> } = {
  tcpAccepted: createEmitter(),
  tcpData: createEmitter(),
  tcpClosed: createEmitter(),
  udpMessage: createEmitter(),
  udpClosed: createEmitter(),
  downloadProgress: createEmitter(),
  mdnsFound: createEmitter(),
  networkChanged: createEmitter(),
  provisioning: createEmitter(),
  codeShown: createEmitter(),
  linkCame: createEmitter(),
  takenOver: createEmitter(),
  outdated: createEmitter(),
};

/** Calls that can safely be repeated. If the connection is lost, they wait and are sent again. */
const REPEATABLE: ReadonlySet<keyof PhoneCalls> = new Set([
  'storageGet',
  'storageSet',
  'storageRemove',
  'secretGet',
  'secretSet',
  'secretRemove',
  'fileExists',
  'fileRead',
  'fileWrite',
  'networkState',
  'wifiName',
  'position',
  'facts',
] as const);

interface Call {
  name: keyof PhoneCalls;
  args: unknown[];
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

interface Phone {
  remote: BirpcReturn<PhoneCalls, PhoneEvents>;
  channel: PhoneChannel;
}

const messages = new Packr({ useRecords: false, moreTypes: true });
const handlers = Object.fromEntries(
  Object.entries(phoneEvents).map(([name, emitter]) => [name, emitter.emit]),
) as unknown as PhoneEvents;

const stateChanges = createEmitter<[PhoneLinkState]>();
let state: PhoneLinkState = 'connecting';
let current: Phone | null = null;
/** Calls in flight, in the order in which they were sent. */
const inFlight = new Set<Call>();
let queue: Call[] = [];
let areCallsDelayed = false;

function setState(next: PhoneLinkState) {
  if (state === next) return;
  state = next;
  stateChanges.emit(next);
}

function send(phone: Phone, call: Call) {
  inFlight.add(call);
  const answer = (phone.remote.$call as (name: string, ...args: unknown[]) => Promise<unknown>)(
    call.name,
    ...call.args,
  );
  // If the connection was lost in the meantime, the call has already been rejected or queued again. The outcome of
  // this attempt is then ignored.
  answer.then(
    (result) => inFlight.delete(call) && call.resolve(result),
    (error) => inFlight.delete(call) && call.reject(error),
  );
}

const canSend = ({ name }: Call) => !areCallsDelayed || REPEATABLE.has(name);

function sendQueued(phone: Phone) {
  const calls = queue.filter(canSend);
  queue = queue.filter((call) => !canSend(call));
  for (const call of calls) send(phone, call);
}

/** Calls for which `isKept` returns true wait for the next connection. All others fail. */
function disconnect(next: PhoneLinkState, isKept: (call: Call) => boolean) {
  const phone = current;
  current = null;
  const open = [...inFlight, ...queue];
  inFlight.clear();
  queue = open.filter(isKept);
  phone?.remote.$close();
  phone?.channel.close();
  const error = new PhoneLostError();
  for (const call of open) if (!isKept(call)) call.reject(error);
  setState(next);
}

/**
 * Queues a call. To keep the queue short while the phone is gone, a write replaces the previous write to the same key,
 * unless another call for that key was queued between them.
 */
function enqueue(call: Call) {
  const keyLength = call.name === 'storageSet' ? 2 : call.name === 'secretSet' ? 1 : 0;
  const last =
    keyLength > 0 &&
    queue.findLast(({ args }) => call.args.slice(0, keyLength).every((part, at) => args[at] === part));
  if (!last || last.name !== call.name) {
    queue.push(call);
    return;
  }
  const { resolve, reject } = last;
  last.args = call.args;
  last.resolve = (result) => [resolve, call.resolve].forEach((settle) => void settle(result));
  last.reject = (error) => [reject, call.reject].forEach((settle) => void settle(error));
}

export const phoneLink = {
  get state() {
    return state;
  },
  /** Calls the listener on every later change of the state. Returns a function that unsubscribes. */
  onStateChange: stateChanges.listen,

  /** Uses this channel for all calls from now on. */
  attach(channel: PhoneChannel) {
    const remote = createBirpc<PhoneCalls, PhoneEvents>(handlers, {
      post: (message: Uint8Array) => channel.send(message),
      on: (handler) => channel.onMessage(handler),
      serialize: (message) => messages.pack(message),
      deserialize: (message) => messages.unpack(message),
      // No general timeout, because some calls take long, such as downloads. Calls that need a timeout have their own.
      timeout: -1,
    });
    const phone = { remote, channel };
    channel.onClose(() => {
      if (current === phone) phoneLink.markLost();
    });
    current = phone;
    sendQueued(phone);
    setState('connected');
  },

  /** Until the promise resolves, only `REPEATABLE` calls are sent. Others, such as HTTP requests, wait. */
  async delayCalls(until: Promise<void>) {
    areCallsDelayed = true;
    await until;
    areCallsDelayed = false;
    if (current) sendQueued(current);
  },

  /** Call this when the connection is lost and will be opened again. */
  markLost: () => disconnect('lost', ({ name }) => REPEATABLE.has(name)),

  /** Rejects all calls, and returns to the state before the first connection. */
  reset: () => disconnect('connecting', () => false),
};

phoneEvents.takenOver.listen(() => disconnect('taken-over', () => false));

/**
 * Calls the phone. Before the first connection, all calls wait. While the connection is lost, `REPEATABLE` calls wait,
 * and all others fail with a `PhoneLostError`.
 */
export function callPhone<K extends keyof PhoneCalls>(
  name: K,
  ...args: Parameters<PhoneCalls[K]>
): Promise<Awaited<ReturnType<PhoneCalls[K]>>> {
  return new Promise((resolve, reject) => {
    const call = { name, args, resolve: resolve as Call['resolve'], reject };
    if (current && canSend(call)) send(current, call);
    else if (current || state === 'connecting' || (state === 'lost' && REPEATABLE.has(name))) enqueue(call);
    else reject(new PhoneLostError());
  });
}

let lastId = 0;
/** Returns a new id for a socket, server or request of this page. */
export const nextPhoneId = () => ++lastId;
