/** Screen readers only announce changes inside an element that already exists. */
const TEXT_DELAY_MS = 100;
/** How long an announcement stays in the page. Later, a screen reader could come across it and read it out again. */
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

/** Makes screen readers announce a change that can otherwise only be seen. */
export function announce(text: string): void {
  const line = document.createElement('p');
  getRegion().append(line);
  setTimeout(() => {
    line.textContent = text;
  }, TEXT_DELAY_MS);
  setTimeout(() => line.remove(), REMOVE_AFTER_MS);
}
