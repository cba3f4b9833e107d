const timers = new Map<string, ReturnType<typeof setTimeout>>();

/**
 * Runs a step of one vacuum later, in place of the same step that still waits. It outlives the screen
 * that asked for it: a vacuum that beeps has to stop again.
 */
export function runLater(localDeviceId: string, step: string, after: number, run: () => void): void {
  cancelLater(localDeviceId, step);
  const key = keyOf(localDeviceId, step);
  const timer = setTimeout(() => {
    timers.delete(key);
    run();
  }, after);
  timers.set(key, timer);
}

export function cancelLater(localDeviceId: string, step: string): void {
  clearTimeout(timers.get(keyOf(localDeviceId, step)));
}

const keyOf = (localDeviceId: string, step: string) => `${localDeviceId} ${step}`;
