export type AppState = 'active' | 'background';

export const getAppState = (): AppState => (document.visibilityState === 'hidden' ? 'background' : 'active');

export function onAppStateChange(listener: (state: AppState) => void): () => void {
  const tell = () => listener(getAppState());
  document.addEventListener('visibilitychange', tell);
  return () => document.removeEventListener('visibilitychange', tell);
}

/** Starts the whole app anew, as after a change that only a fresh start can take in. */
export const restartApp = (): void => window.location.reload();
