export interface Throttled<Args extends unknown[]> {
  (...args: Args): void;
  /** Drops a call that still waits. */
  cancel(): void;
}

/** Runs at most once in `interval` milliseconds: at once, and then with the last call of the time between. */
export function throttle<Args extends unknown[]>(
  run: (...args: Args) => void,
  interval: number,
): Throttled<Args> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waiting: Args | undefined;
  const next = () => {
    timer = undefined;
    if (waiting) start(waiting);
  };
  const start = (args: Args) => {
    waiting = undefined;
    timer = setTimeout(next, interval);
    run(...args);
  };
  const throttled = (...args: Args) => {
    if (timer === undefined) start(args);
    else waiting = args;
  };
  return Object.assign(throttled, {
    cancel() {
      waiting = undefined;
    },
  });
}
