/** A page that nobody looks at draws nothing. */
const LONGEST_WAIT = 3000;

/** Until then the phone's time belongs to what the user waits for: the app's first screen. */
export const firstFrame = new Promise<void>((resolve) => {
  const observer = new PerformanceObserver((entries) => {
    if (entries.getEntriesByName('first-contentful-paint').length > 0) resolve();
  });
  observer.observe({ type: 'paint', buffered: true });
  setTimeout(resolve, document.hidden ? 0 : LONGEST_WAIT);
});
