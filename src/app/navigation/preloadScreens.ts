import { lazyScreens } from '#/ui/navigation/lazyScreen';

/** How long after the first render the preloading starts. By then, the tabs have loaded everything that they need. */
const START_DELAY_MS = 1500;

/**
 * Loads the code of all screens while the user looks at the first one. Each screen then opens immediately, even if the
 * phone process, which serves the code, has been stopped or updated in the meantime.
 */
export function preloadScreens(): () => void {
  let isStopped = false;
  const timer = setTimeout(async () => {
    for (const screen of lazyScreens) {
      if (isStopped) return;
      await screen.load().catch(() => {}); // opening the screen retries, and shows the error
    }
  }, START_DELAY_MS);
  return () => {
    isStopped = true;
    clearTimeout(timer);
  };
}
