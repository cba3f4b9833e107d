import { phoneEvents } from './phoneLink';

let waiting: string | null = null;
phoneEvents.linkCame.listen((place) => {
  waiting = place;
});

/**
 * Keeps the place in the app that a link has asked this start for, such as "/link/alexa?code=1", until the user
 * may go there. It leaves the address bar at once: its code is nobody else's, and a reload begins at the start.
 */
export function keepStartLink(): void {
  const { pathname, search } = window.location;
  if (pathname === '/') return;
  waiting = pathname + search;
  history.replaceState(history.state, '', '/');
}

/** Hears the link of this start, and those that come from outside; one that came too early waits. */
export function onLink(open: (place: string) => void): () => void {
  const take = () => {
    const place = waiting;
    waiting = null;
    if (place) open(place);
  };
  take();
  return phoneEvents.linkCame.listen(take);
}
