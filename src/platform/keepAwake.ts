/** Keeps the phone's display on until the returned function is called. */
export function keepAwake(): () => void {
  const holding = new AbortController();
  let lock: WakeLockSentinel | undefined;

  const request = async () => {
    if (document.visibilityState === 'hidden') return;
    try {
      const granted = await navigator.wakeLock?.request('screen');
      if (holding.signal.aborted) await granted?.release();
      else lock = granted;
    } catch {
      // A phone that is short of power refuses; the display then turns off as usual.
    }
  };
  // The browser lets go whenever the page is hidden.
  document.addEventListener('visibilitychange', request, { signal: holding.signal });
  void request();

  return () => {
    holding.abort();
    void lock?.release();
  };
}
