const KEY = 'window-colour';

/** The colour of the window wherever the app has drawn nothing; `index.html` puts it on again at the next start. */
export function setWindowColour(colour: string): void {
  document.documentElement.style.setProperty('--window', colour);
  try {
    localStorage.setItem(KEY, colour);
  } catch {
    // A browser that may keep nothing starts in the colours of the default skins.
  }
}
