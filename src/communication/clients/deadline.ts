export interface Deadline {
  readonly isRunning: boolean;
  /** Restarts the deadline if it is already running. */
  start(): void;
  stop(): void;
}

/** Creates a deadline that calls `onMissed` if it isn't stopped in time. */
export function createDeadline(milliseconds: number, onMissed: () => void): Deadline {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  const start = () => {
    stop();
    const dueAt = Date.now() + milliseconds;
    timer = setTimeout(() => {
      // If the timer is this late, the app was suspended. Data that arrived in the meantime must be processed first.
      if (Date.now() >= dueAt + milliseconds) return start();
      timer = undefined;
      onMissed();
    }, milliseconds);
  };
  return {
    get isRunning() {
      return timer !== undefined;
    },
    start,
    stop,
  };
}
