import { lazyScreens } from '#/ui/navigation/lazyScreen';

/** By then the tabs have been drawn and ask for nothing more. */
const START_AFTER = 1500;

/**
 * Fetches the code of all screens while the user looks at the first one, so that each opens at once, and also when the
 * phone is gone by then or has another build.
 */
export function fetchScreensAhead(): () => void {
  let isStopped = false;
  const timer = setTimeout(async () => {
    for (const screen of lazyScreens) {
      if (isStopped) return;
      await screen.load().catch(() => {}); // opening the screen tries again and tells
    }
  }, START_AFTER);
  return () => {
    isStopped = true;
    clearTimeout(timer);
  };
}
