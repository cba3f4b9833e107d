import { shallowEqual } from 'react-redux';
import { PhoneLostError } from '#/platform/phoneLink';
import { secureStorage } from '#/platform/storage';
import { appAsyncStorage } from '../appStorage';
import { isRecord } from '../isRecord';
import { warnS } from '../logging/log';
import { sleep } from '../time';
import { writeText } from './writeText';

type State = Record<string, unknown>;

/** A secret inside a slice: it is stored apart, in the secure storage. */
export interface StoredSecret<Slice> {
  slice: string;
  /** Its key in the secure storage. */
  key: string;
  /** The slice without the secret, and the secret as text, "" for none. */
  split(slice: Slice): { rest: Slice; secret: string };
  join(rest: Slice, secret: string): Slice;
}

/** Changes of one moment are written together, and a busy store leaves the phone some rest. */
const GATHER_TIME = 100;
const REST_TIME = 1000;
const RETRY_TIME = 1000;
/** A phone may be busy for a moment. */
const FAILURES_TO_TELL = 5;

interface StateStorageOptions {
  secrets: readonly StoredSecret<unknown>[];
  /** Nothing can be stored, time and again: the user must hear that the phone won't remember what he does. */
  tellTrouble(): unknown;
}

/** Keeps the state of the store under one key of the app storage, its secrets apart. */
export function createStateStorage(key: string, { secrets, tellTrouble }: StateStorageOptions) {
  /** What the secure storage holds or is about to hold, so that only changes are written. */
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

  /** The calls leave in one go, so that a page that is about to close still gets them out. */
  async function write(state: State): Promise<void> {
    // A form that has to be read in another way would take another number.
    const plain: State = { ...state, _persist: { version: -1 } };
    const calls: Promise<void>[] = [];
    for (const part of secrets) {
      if (!plain[part.slice]) continue;
      const { rest, secret } = part.split(plain[part.slice]);
      plain[part.slice] = rest;
      if (secret === storedSecrets.get(part.key)) continue;
      // Noted before it is done: the next write may come while this one is on its way.
      storedSecrets.set(part.key, secret);
      const call = secret ? secureStorage.setItem(part.key, secret) : secureStorage.removeItem(part.key);
      calls.push(
        call.catch((error) => {
          storedSecrets.delete(part.key);
          throw error;
        }),
      );
    }
    calls.push(appAsyncStorage.setItem(key, writeText(plain)!));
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
      if (error instanceof PhoneLostError) return; // another page holds the phone, and stores what is new
      failures++;
      if (failures === 1) warnS('stateStorage', 'the state could not be stored', error);
      if (failures === FAILURES_TO_TELL) tellTrouble();
      pending = newest; // another write may have overtaken this one
      void writeWhileNeeded();
    }
  }

  async function writeWhileNeeded(): Promise<void> {
    if (isWriting) return;
    isWriting = true;
    await sleep(GATHER_TIME);
    while (pending) {
      await writePending();
      await sleep(REST_TIME);
    }
    isWriting = false;
  }

  return {
    /**
     * The stored state with its secrets, or undefined at the first start. A failed read is repeated
     * until one succeeds: going on without it would store an empty state over the old one.
     */
    async read(): Promise<State | undefined> {
      for (let attempt = 1; ; attempt++) {
        try {
          return await readOnce();
        } catch (error) {
          if (attempt === 1) warnS('stateStorage', 'the state could not be read', error);
          await sleep(RETRY_TIME);
        }
      }
    },
    /** Stores the state soon, unless every slice of it is still the same. */
    write(state: State): void {
      if (shallowEqual(state, newest)) return;
      pending = newest = state;
      void writeWhileNeeded();
    },
    /** Stores at once what still waits. */
    flush: writePending,
  };
}

function parseState(text: string): State | undefined {
  try {
    const state: unknown = JSON.parse(text);
    if (typeof state === 'object' && state !== null) return state as State;
  } catch {
    // told below
  }
  warnS('stateStorage', 'the stored state is damaged; the app starts afresh');
  return undefined;
}
