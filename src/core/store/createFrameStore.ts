import { type StateCreator, type StoreApi, type UseBoundStore, useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/**
 * The longest wait for a frame, in milliseconds. A page in the background renders no frames, but its components may
 * have other work to do.
 */
const LONGEST_WAIT = 100;

const waiting = new Set<() => void>();
let cancelWait: (() => void) | null = null;

/** Runs a job with the next frame, together with all others that are waiting. A job that is added twice runs once. */
function runWithFrame(job: () => void): void {
  waiting.add(job);
  if (cancelWait) return;
  const run = () => {
    cancelWait?.();
    cancelWait = null;
    const jobs = [...waiting];
    waiting.clear();
    for (const one of jobs) one();
  };
  const frame = requestAnimationFrame(run);
  const timer = setTimeout(run, LONGEST_WAIT);
  cancelWait = () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}

/**
 * Creates a store for data that many devices report at the same moment. The store and its own subscribers are updated
 * at once. Components render once per frame, however much has changed.
 */
export function createFrameStore<State>(create: StateCreator<State>): UseBoundStore<StoreApi<State>> {
  const store = createStore(create);
  const components = new Set<(state: State, before: State) => void>();
  const notifyComponents = () => {
    const state = store.getState();
    for (const listener of components) listener(state, state);
  };
  store.subscribe(() => {
    if (components.size > 0) runWithFrame(notifyComponents);
  });
  const componentStore: StoreApi<State> = {
    ...store,
    subscribe(listener) {
      components.add(listener);
      return () => components.delete(listener);
    },
  };
  const readState = <Part>(select: (state: State) => Part) => useStore(componentStore, select);
  return Object.assign(readState, store) as UseBoundStore<StoreApi<State>>;
}
