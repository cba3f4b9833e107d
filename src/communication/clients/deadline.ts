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
  return {
    get isRunning() {
      return timer !== undefined;
    },
    start() {
      stop();
      timer = setTimeout(() => {
        timer = undefined;
        onMissed();
      }, milliseconds);
    },
    stop,
  };
}
