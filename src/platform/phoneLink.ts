import { type BirpcReturn, createBirpc } from 'birpc';
import { Packr } from 'msgpackr';
import type { PhoneCalls, PhoneEvents } from '../../phone/calls';
import { createEmitter, type Emitter } from './emitter';

/** A pipe for whole messages to the phone process. */
export interface PhoneChannel {
  send(message: Uint8Array): void;
  onMessage(handler: (message: Uint8Array) => void): void;
  onClose(handler: () => void): void;
  close(): void;
}

export type PhoneLinkState = 'connecting' | 'connected' | 'lost' | 'taken-over';

/** The phone went away, so nothing is known of what was asked. */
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

/** Asking these twice does no harm, so they wait for a lost phone and are asked again. */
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
/** In the order in which they were asked. */
const asked = new Set<Call>();
let waiting: Call[] = [];
/** While this holds, only calls that may be asked twice go out. */
let isHeldBack = false;

function setState(next: PhoneLinkState) {
  if (state === next) return;
  state = next;
  stateChanges.emit(next);
}

function ask(phone: Phone, call: Call) {
  asked.add(call);
  const answer = (phone.remote.$call as (name: string, ...args: unknown[]) => Promise<unknown>)(
    call.name,
    ...call.args,
  );
  // A call that a lost phone left behind has been dealt with already.
  answer.then(
    (result) => asked.delete(call) && call.resolve(result),
    (error) => asked.delete(call) && call.reject(error),
  );
}

const mayPass = ({ name }: Call) => !isHeldBack || REPEATABLE.has(name);

function askWaiting(phone: Phone) {
  const calls = waiting.filter(mayPass);
  waiting = waiting.filter((call) => !mayPass(call));
  for (const call of calls) ask(phone, call);
}

/** Lets go of the phone; calls that `keep` names wait for the next one, the others fail. */
function drop(next: PhoneLinkState, keep: (call: Call) => boolean) {
  const phone = current;
  current = null;
  const open = [...asked, ...waiting];
  asked.clear();
  waiting = open.filter(keep);
  phone?.remote.$close();
  phone?.channel.close();
  const error = new PhoneLostError();
  for (const call of open) if (!keep(call)) call.reject(error);
  setState(next);
}

/**
 * Of several values for one key only the newest is worth keeping, and a lost phone may
 * stay away for long. Another call about the key in between keeps them apart.
 */
function wait(call: Call) {
  const keyLength = call.name === 'storageSet' ? 2 : call.name === 'secretSet' ? 1 : 0;
  const last =
    keyLength > 0 &&
    waiting.findLast(({ args }) => call.args.slice(0, keyLength).every((part, at) => args[at] === part));
  if (!last || last.name !== call.name) {
    waiting.push(call);
    return;
  }
  const { resolve, reject } = last;
  last.args = call.args;
  last.resolve = (result) => [resolve, call.resolve].forEach((tell) => void tell(result));
  last.reject = (error) => [reject, call.reject].forEach((tell) => void tell(error));
}

export const phoneLink = {
  get state() {
    return state;
  },
  /** Tells every later change of the link's state; returns the function that stops it. */
  onStateChange: stateChanges.listen,

  /** Speaks with the phone over this channel from now on. */
  attach(channel: PhoneChannel) {
    const remote = createBirpc<PhoneCalls, PhoneEvents>(handlers, {
      post: (message: Uint8Array) => channel.send(message),
      on: (handler) => channel.onMessage(handler),
      serialize: (message) => messages.pack(message),
      deserialize: (message) => messages.unpack(message),
      // Every call carries its own limit where it needs one; a listening server has none.
      timeout: -1,
    });
    const phone = { remote, channel };
    channel.onClose(() => {
      if (current === phone) phoneLink.lose();
    });
    current = phone;
    askWaiting(phone);
    setState('connected');
  },

  /** Until then the phone is asked for what it keeps and knows; all that goes out of it waits. */
  async holdBack(until: Promise<void>) {
    isHeldBack = true;
    await until;
    isHeldBack = false;
    if (current) askWaiting(current);
  },

  /** The phone is gone for now. */
  lose: () => drop('lost', ({ name }) => REPEATABLE.has(name)),

  /** Forgets the phone and all that was asked of it, as before the first connection. */
  reset: () => drop('connecting', () => false),
};

phoneEvents.takenOver.listen(() => drop('taken-over', () => false));

/**
 * Asks the phone. Before the first connection every call waits for it. Once the phone is
 * lost, what is `REPEATABLE` waits for its return; all else fails with a `PhoneLostError`.
 */
export function callPhone<K extends keyof PhoneCalls>(
  name: K,
  ...args: Parameters<PhoneCalls[K]>
): Promise<Awaited<ReturnType<PhoneCalls[K]>>> {
  return new Promise((resolve, reject) => {
    const call = { name, args, resolve: resolve as Call['resolve'], reject };
    if (current && mayPass(call)) ask(current, call);
    else if (current || state === 'connecting' || (state === 'lost' && REPEATABLE.has(name))) wait(call);
    else reject(new PhoneLostError());
  });
}

let lastId = 0;
/** A fresh id for a socket, server or request of this page. */
export const nextPhoneId = () => ++lastId;
