import { shallowEqual } from 'react-redux';
import { PhoneLostError } from '#/platform/phoneLink';
import { secureStorage } from '#/platform/storage';
import { appAsyncStorage } from '../appStorage';
import { isRecord } from '../isRecord';
import { warnS } from '../logging/log';
import { sleep } from '../time';
import { safeStringify } from './safeStringify';

type State = Record<string, unknown>;

/** A secret inside a slice. It is stored separately, in the secure storage. */
export interface StoredSecret<Slice> {
  slice: string;
  /** Its key in the secure storage. */
  key: string;
  /** Returns the slice without the secret, and the secret as text, or "" if there is none. */
  split(slice: Slice): { rest: Slice; secret: string };
  join(rest: Slice, secret: string): Slice;
}

/**
 * Changes within `WRITE_DELAY` are written together. `WRITE_INTERVAL` is the pause between two writes, so that a busy
 * store doesn't overload the phone.
 */
const WRITE_DELAY = 100;
const WRITE_INTERVAL = 1000;
const READ_RETRY_DELAY = 1000;
/** The user is only warned after this many consecutive failures, since a phone may be busy for a moment. */
const FAILURES_BEFORE_WARNING = 5;

interface StateStorageOptions {
  secrets: readonly StoredSecret<unknown>[];
  /** Called if storing fails again and again. The user has to know that the phone won't remember any changes. */
  onRepeatedFailure(): unknown;
}

/** Stores the state under one key of the app storage, and its secrets separately. */
export function createStateStorage(key: string, { secrets, onRepeatedFailure }: StateStorageOptions) {
  /** The secrets that are stored or being written, by key. Only secrets that differ from these are written. */
  const storedSecrets = new Map<string, string>();
  let newest: State = {};
  let pending: State | null = null;
  let isWriting = false;
  let failures = 0;

  async function readOnce(): Promise<State | undefined> {
    const [text, ...texts] = await Promise.all([
      appAsyncStorage.getItem(key),
      ...secrets.map((part) => secureStorage.getItem(part.key)),
    ]);
    secrets.forEach((part, index) => {
      storedSecrets.set(part.key, texts[index] ?? '');
    });
    const state = text ? parseState(text) : undefined;
    if (!state) return undefined;
    for (const part of secrets) {
      const secret = storedSecrets.get(part.key);
      if (!secret || !isRecord(state[part.slice])) continue;
      try {
        state[part.slice] = part.join(state[part.slice], secret);
      } catch {
        warnS('stateStorage', `${part.key} is damaged; the app starts without it`);
      }
    }
    return state;
  }

  /**
   * Writes the state and its changed secrets. Makes all calls at once, so that they are still sent if the page is about
   * to close.
   */
  async function write(state: State): Promise<void> {
    // A new format that has to be read in a different way needs another version number.
    const plain: State = { ...state, _persist: { version: -1 } };
    const calls: Promise<void>[] = [];
    for (const part of secrets) {
      if (!plain[part.slice]) continue;
      const { rest, secret } = part.split(plain[part.slice]);
      plain[part.slice] = rest;
      if (secret === storedSecrets.get(part.key)) continue;
      // Set before the write is finished, since the next write may start in the meantime.
      storedSecrets.set(part.key, secret);
      const call = secret ? secureStorage.setItem(part.key, secret) : secureStorage.removeItem(part.key);
      calls.push(
        call.catch((error) => {
          storedSecrets.delete(part.key);
          throw error;
        }),
      );
    }
    calls.push(appAsyncStorage.setItem(key, safeStringify(plain)!));
    await Promise.all(calls);
  }

  async function writePending(): Promise<void> {
    const state = pending;
    if (!state) return;
    pending = null;
    try {
      await write(state);
      failures = 0;
    } catch (error) {
      if (error instanceof PhoneLostError) return; // another page is using the phone, and stores newer changes
      failures++;
      if (failures === 1) warnS('stateStorage', 'the state could not be stored', error);
      if (failures === FAILURES_BEFORE_WARNING) onRepeatedFailure();
      pending = newest; // there may be a newer state by now
      void writeWhileNeeded();
    }
  }

  async function writeWhileNeeded(): Promise<void> {
    if (isWriting) return;
    isWriting = true;
    await sleep(WRITE_DELAY);
    while (pending) {
      await writePending();
      await sleep(WRITE_INTERVAL);
    }
    isWriting = false;
  }

  return {
    /**
     * Returns the stored state with its secrets, or undefined at the first start. A failed read is repeated until it
     * succeeds. Otherwise, the app would overwrite the stored state with an empty one.
     */
    async read(): Promise<State | undefined> {
      for (let attempt = 1; ; attempt++) {
        try {
          return await readOnce();
        } catch (error) {
          if (attempt === 1) warnS('stateStorage', 'the state could not be read', error);
          await sleep(READ_RETRY_DELAY);
        }
      }
    },
    /** Stores the state soon, if any of its slices has changed. */
    write(state: State): void {
      if (shallowEqual(state, newest)) return;
      pending = newest = state;
      void writeWhileNeeded();
    },
    flush: writePending,
  };
}

function parseState(text: string): State | undefined {
  try {
    const state: unknown = JSON.parse(text);
    if (typeof state === 'object' && state !== null) return state as State;
  } catch {
    // reported below
  }
  warnS('stateStorage', 'the stored state is damaged; the app starts without it');
  return undefined;
}
