/**
 * Delay before the text is set, in milliseconds. Screen readers only announce changes to a region that was there
 * before.
 */
const TEXT_DELAY_MS = 100;
/**
 * How long an announcement stays in the page, in milliseconds. Users who read through the page later would take an old
 * announcement for a new one.
 */
const REMOVE_AFTER_MS = 5000;

let region: HTMLElement | undefined;

function getRegion(): HTMLElement {
  if (region?.isConnected) return region;
  region = document.createElement('div');
  region.ariaLive = 'polite';
  region.style.cssText = 'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%)';
  document.body.append(region);
  return region;
}

/** Makes a screen reader announce something that other users can see, such as that a task has succeeded. */
export function announce(text: string): void {
  const line = document.createElement('p');
  getRegion().append(line);
  setTimeout(() => {
    line.textContent = text;
  }, TEXT_DELAY_MS);
  setTimeout(() => line.remove(), REMOVE_AFTER_MS);
}
