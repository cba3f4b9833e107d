export interface Throttled<Args extends unknown[]> {
  (...args: Args): void;
  /** Drops a pending call. */
  cancel(): void;
}

/**
 * Throttles a function to one call per `interval` milliseconds, with a trailing call. Relies on the clock and not only
 * on timers, which are up to a second late in a hidden page.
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
