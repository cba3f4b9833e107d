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
      // A phone with a low battery may refuse. The display then turns off as usual.
    }
  };
  // The browser releases the lock when the page is hidden, so the lock is requested again afterwards.
  document.addEventListener('visibilitychange', request, { signal: holding.signal });
  void request();

  return () => {
    holding.abort();
    void lock?.release();
  };
}
