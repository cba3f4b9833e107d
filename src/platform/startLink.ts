import { phoneEvents } from './phoneLink';

/**
 * The place in the app that this start was asked for by a link, such as "/link/alexa?code=1"; nothing on
 * an ordinary start. It counts once: a reload begins at the start.
 */
function takeStartLink(): string | null {
  const { pathname, search } = window.location;
  if (pathname === '/') return null;
  history.replaceState(history.state, '', '/');
  return pathname + search;
}

let waiting: string | null = null;
phoneEvents.linkCame.listen((place) => {
  waiting = place;
});

/** Hears the link of this start, and those that come from outside; one that came too early waits. */
export function onLink(open: (place: string) => void): () => void {
  const take = () => {
    const place = waiting ?? takeStartLink();
    waiting = null;
    if (place) open(place);
  };
  take();
  return phoneEvents.linkCame.listen(take);
}
