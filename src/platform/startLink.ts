/**
 * The place in the app that this start was asked for by a link, such as "/link/alexa?code=1"; nothing on
 * an ordinary start. It counts once: a reload begins at the start.
 */
export function takeStartLink(): string | null {
  const { pathname, search } = window.location;
  if (pathname === '/') return null;
  history.replaceState(history.state, '', '/');
  return pathname + search;
}
