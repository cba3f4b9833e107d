type BackHandler = () => boolean;

const handlers: BackHandler[] = [];

/** Newest handler first; the first one that answers true has dealt with the key. */
export function onBackKey(handler: BackHandler): () => void {
  handlers.push(handler);
  return () => {
    const index = handlers.lastIndexOf(handler);
    if (index >= 0) handlers.splice(index, 1);
  };
}

export function pressBackKey(): boolean {
  return handlers.toReversed().some((handler) => handler());
}

/** So many times the user can go back without touching the page in between. */
const TRAIL_LENGTH = 5;
const placeOnTrail = (): number => history.state?.phoneTrail ?? 0;

/**
 * Makes the browser's Back and the Escape key press the phone's back key. The browser only
 * tells of Back while there is something of this page to go back to, and only counts what was
 * added after the user has touched the page: so every touch fills up a short trail.
 */
export function startBackKey(): () => void {
  let place = placeOnTrail();
  const listening = new AbortController();
  const { signal } = listening;

  const fillTrail = () => {
    while (place < TRAIL_LENGTH) history.pushState({ phoneTrail: ++place }, '');
  };
  window.addEventListener('pointerup', fillTrail, { signal, capture: true });
  window.addEventListener('keydown', fillTrail, { signal, capture: true });

  window.addEventListener(
    'popstate',
    () => {
      const steps = place - placeOnTrail();
      place -= steps;
      if (steps <= 0) return;
      // Nobody wants it: like a phone that goes back to its home screen, the browser leaves the page.
      if (!pressBackKey()) history.go(-place - 1);
      // Firefox passes over all that the user has not touched, and so over the whole trail: it is needed again.
      else if (steps > 1) history.go(steps);
    },
    { signal },
  );

  window.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
      const { activeElement } = document;
      // As on a phone, the first press only closes the keyboard.
      if (activeElement instanceof HTMLInputElement || activeElement instanceof HTMLTextAreaElement)
        activeElement.blur();
      else pressBackKey();
    },
    { signal },
  );
  return () => listening.abort();
}
