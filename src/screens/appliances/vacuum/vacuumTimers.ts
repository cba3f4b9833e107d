const timers = new Map<string, ReturnType<typeof setTimeout>>();

/**
 * Runs a task for a vacuum after a delay. Another call for the same task replaces the waiting one. The timer continues
 * after the screen has closed, because a beeping vacuum has to be stopped.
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
