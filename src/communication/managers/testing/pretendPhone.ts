/*
 * Joins the app's phone link to an in-memory RPC peer that serves `calls`. Both sides exchange
 * packed bytes through `toPhone` and `toPage`, which do nothing until each side has registered its
 * handler.
 */
import { createBirpc } from 'birpc';
import { Packr } from 'msgpackr';
import { phoneLink } from '#/platform/phoneLink';
import type { PhoneCalls, PhoneEvents } from '../../../../phone/calls';

/**
 * Connects the app to a simulated phone that answers calls without delay. Returns functions that send the phone's
 * events to the app.
 */
export function attachPretendPhone(calls: Partial<PhoneCalls>): PhoneEvents {
  const messages = new Packr({ useRecords: false, moreTypes: true });
  let toPage = (_message: Uint8Array) => {};
  let toPhone = (_message: Uint8Array) => {};
  phoneLink.reset();
  phoneLink.attach({
    // Delivery waits for a microtask, so no message arrives while its sender is still running.
    send: (message) => queueMicrotask(() => toPhone(message)),
    onMessage: (handler) => {
      toPage = handler;
    },
    onClose: () => {},
    close: () => {},
  });
  const { $callEvent } = createBirpc<PhoneEvents, PhoneCalls>(calls as PhoneCalls, {
    post: (message: Uint8Array) => queueMicrotask(() => toPage(message)),
    on: (handler) => {
      toPhone = handler;
    },
    serialize: (message) => messages.pack(message),
    deserialize: (message) => messages.unpack(message),
    timeout: -1,
  });
  // Turns any property name into a function that sends the event of that name and drops the
  // result, so no list of events is needed.
  return new Proxy({} as PhoneEvents, {
    get:
      (_events, name: keyof PhoneEvents) =>
      (...args: unknown[]) =>
        void ($callEvent as (name: string, ...args: unknown[]) => unknown)(name, ...args),
  });
}
