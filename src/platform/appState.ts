export type AppState = 'active' | 'background';

export const getAppState = (): AppState => (document.visibilityState === 'hidden' ? 'background' : 'active');

export function onAppStateChange(listener: (state: AppState) => void): () => void {
  const notify = () => listener(getAppState());
  document.addEventListener('visibilitychange', notify);
  return () => document.removeEventListener('visibilitychange', notify);
}

export const restartApp = (): void => window.location.reload();
