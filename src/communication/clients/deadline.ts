export interface Deadline {
  readonly isRunning: boolean;
  /** Anew, if it runs already. */
  start(): void;
  stop(): void;
}

/** Something is due within a time, or `onMissed` is called. */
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
      // So late only after a standstill: what came meanwhile is yet to be heard.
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
