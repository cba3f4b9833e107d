const timers = new Map<string, ReturnType<typeof setTimeout>>();

/**
 * Runs a task for a vacuum after a delay, even if the screen has closed. Otherwise, a vacuum could go on beeping.
 * Another call for the same vacuum and task restarts the delay.
 */
export function runLater(localDeviceId: string, task: string, delay: number, run: () => void): void {
  cancelLater(localDeviceId, task);
  const key = keyOf(localDeviceId, task);
  const timer = setTimeout(() => {
    timers.delete(key);
    run();
  }, delay);
  timers.set(key, timer);
}

export function cancelLater(localDeviceId: string, task: string): void {
  clearTimeout(timers.get(keyOf(localDeviceId, task)));
}

const keyOf = (localDeviceId: string, task: string) => `${localDeviceId} ${task}`;
