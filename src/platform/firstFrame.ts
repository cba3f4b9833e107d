/** Milliseconds after which `firstFrame` resolves in any case, since a page in the background draws nothing. */
const LONGEST_WAIT = 3000;

/** Resolves when the app's first screen is visible. Other work should wait for it, so as not to delay that screen. */
export const firstFrame = new Promise<void>((resolve) => {
  const observer = new PerformanceObserver((entries) => {
    if (entries.getEntriesByName('first-contentful-paint').length > 0) resolve();
  });
  observer.observe({ type: 'paint', buffered: true });
  setTimeout(resolve, document.hidden ? 0 : LONGEST_WAIT);
});
