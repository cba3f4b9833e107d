import { type StateCreator, type StoreApi, type UseBoundStore, useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/** A page in the background draws no frames, yet its components may have more to do than to draw. */
const LONGEST_WAIT = 100;

const waiting = new Set<() => void>();
let endWait: (() => void) | null = null;

/** Runs it with the next frame, together with all others that wait for it; asked again meanwhile, it runs once. */
function runWithFrame(job: () => void): void {
  waiting.add(job);
  if (endWait) return;
  const run = () => {
    endWait?.();
    endWait = null;
    const jobs = [...waiting];
    waiting.clear();
    for (const one of jobs) one();
  };
  const frame = requestAnimationFrame(run);
  const timer = setTimeout(run, LONGEST_WAIT);
  endWait = () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}

/**
 * A store for what many devices report within a moment. It changes at once, and so learn those who
 * subscribe to it; components draw once a frame, however much has changed.
 */
export function createFrameStore<State>(create: StateCreator<State>): UseBoundStore<StoreApi<State>> {
  const store = createStore(create);
  const components = new Set<(state: State, before: State) => void>();
  const tellComponents = () => {
    const state = store.getState();
    for (const tell of components) tell(state, state);
  };
  store.subscribe(() => {
    if (components.size > 0) runWithFrame(tellComponents);
  });
  const drawn: StoreApi<State> = {
    ...store,
    subscribe(tell) {
      components.add(tell);
      return () => components.delete(tell);
    },
  };
  const readDrawn = <Part>(select: (state: State) => Part) => useStore(drawn, select);
  return Object.assign(readDrawn, store) as UseBoundStore<StoreApi<State>>;
}
