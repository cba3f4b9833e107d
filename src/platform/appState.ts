export type AppState = 'active' | 'background';

export const getAppState = (): AppState => (document.visibilityState === 'hidden' ? 'background' : 'active');

export function onAppStateChange(listener: (state: AppState) => void): () => void {
  const notify = () => listener(getAppState());
  document.addEventListener('visibilitychange', notify);
  return () => document.removeEventListener('visibilitychange', notify);
}

/** Restarts the whole app, for changes that only take effect at a start. */
export const restartApp = (): void => window.location.reload();
