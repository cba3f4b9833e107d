const KEY = 'window-colour';

/** The colour of the window wherever the app has drawn nothing; `index.html` puts it on again at the next start. */
export function setWindowColor(color: string): void {
  document.documentElement.style.setProperty('--window', color);
  try {
    localStorage.setItem(KEY, color);
  } catch {
    // A browser that may keep nothing starts in the colours of the default skins.
  }
}
