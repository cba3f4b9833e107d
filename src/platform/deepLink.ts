import { phoneEvents } from './phoneLink';

let pendingPath: string | null = null;
phoneEvents.linkCame.listen((path) => {
  pendingPath = path;
});

/**
 * Remembers the path of the link that has started the app, such as "/link/alexa?code=1", until the app can open it. The
 * path is removed from the address bar at once, since it may contain a secret code, and a reload should start at the
 * home screen.
 */
export function keepDeepLink(): void {
  const { pathname, search } = window.location;
  if (pathname === '/') return;
  pendingPath = pathname + search;
  history.replaceState(history.state, '', '/');
}

/**
 * Calls `open` with the path of each link to the app. The last link that arrived before this call, such as the one that
 * has started the app, is opened at once.
 */
export function onDeepLink(open: (path: string) => void): () => void {
  const take = () => {
    const path = pendingPath;
    pendingPath = null;
    if (path) open(path);
  };
  take();
  return phoneEvents.linkCame.listen(take);
}
