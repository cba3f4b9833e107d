/** Returns a function that runs tasks one at a time, in the order of the calls. Failures don't affect later tasks. */
export function createLock() {
  let last: Promise<unknown> = Promise.resolve();
  return <T>(task: () => Promise<T>): Promise<T> => {
    const run = last.then(task);
    last = run.catch(() => {});
    return run;
  };
}
