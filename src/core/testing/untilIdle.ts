/** Waits until the app has done everything that needs neither a timer nor a real response. */
export const untilIdle = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));
