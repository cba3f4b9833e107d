export interface Throttled<Args extends unknown[]> {
  (...args: Args): void;
  /** Drops a call that still waits. */
  cancel(): void;
}

/**
 * Runs at most once in `interval` milliseconds: at once, and then with the last call of the time between. The clock
 * decides, as the timers of a hidden page are up to a second late.
 */
export function throttle<Args extends unknown[]>(
  run: (...args: Args) => void,
  interval: number,
): Throttled<Args> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let nextAt = 0;
  const start = (args: Args) => {
    nextAt = performance.now() + interval;
    run(...args);
  };
  const throttled = (...args: Args) => {
    clearTimeout(timer);
    const rest = nextAt - performance.now();
    if (rest > 0) timer = setTimeout(start, rest, args);
    else start(args);
  };
  return Object.assign(throttled, { cancel: () => clearTimeout(timer) });
}
