type BackHandler = () => boolean;

const handlers: BackHandler[] = [];

/**
 * Adds a handler for the back key, and returns a function that removes it. The newest handler is called first. Once a
 * handler returns true, older ones aren't called.
 */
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

/** How many times the user can go back without touching the page in between. */
const TRAIL_LENGTH = 5;
const getTrailPosition = (): number => history.state?.phoneTrail ?? 0;

/**
 * Makes the browser's Back button and the Escape key press the phone's back key. A page is only notified of Back while
 * it has history entries of its own, and browsers skip entries that were added before the user touched the page. So
 * every touch refills a short trail of entries.
 */
export function startBackKey(): () => void {
  let position = getTrailPosition();
  const listening = new AbortController();
  const { signal } = listening;

  const fillTrail = () => {
    while (position < TRAIL_LENGTH) history.pushState({ phoneTrail: ++position }, '');
  };
  window.addEventListener('pointerup', fillTrail, { signal, capture: true });
  window.addEventListener('keydown', fillTrail, { signal, capture: true });

  window.addEventListener(
    'popstate',
    () => {
      const steps = position - getTrailPosition();
      position -= steps;
      if (steps <= 0) return;
      // No handler has used the key, so the browser leaves the page, just like a phone would return to its home screen.
      if (!pressBackKey()) history.go(-position - 1);
      // Firefox skips all of these history entries at once, because the user hasn't touched the page since they were
      // added. Going forward makes them available again.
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
