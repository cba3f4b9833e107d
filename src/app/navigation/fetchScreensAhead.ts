import { homeScreens } from './homeScreens';
import { filterScreens, modalScreens, settingsScreens, tabScreens } from './screens';

/** By then the tabs have been drawn and ask for nothing more. */
const START_AFTER = 1500;

/** Fetches the code of all screens while the user looks at the first one, so that each opens at once. */
export function fetchScreensAhead(): () => void {
  let isStopped = false;
  const timer = setTimeout(async () => {
    const groups = [tabScreens, homeScreens, settingsScreens, modalScreens, filterScreens];
    for (const screen of groups.flatMap((screens) => Object.values(screens))) {
      if (isStopped) return;
      await screen.load().catch(() => {}); // opening the screen tries again and tells
    }
  }, START_AFTER);
  return () => {
    isStopped = true;
    clearTimeout(timer);
  };
}
