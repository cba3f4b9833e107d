/** Nothing draws its first line later than this. */
const PATIENCE_MS = 3000;
const LOOK_AGAIN_MS = 50;

const isInReach = (element: Element | null | undefined): element is HTMLElement =>
  element instanceof HTMLElement &&
  element !== document.body &&
  element.isConnected &&
  element.checkVisibility({ visibilityProperty: true }) &&
  !element.closest('[aria-hidden=true], [inert]');

const isInDialog = (element: Element | null) => Boolean(element?.closest('dialog, [aria-modal=true]'));

const findHeadline = () => [...document.querySelectorAll('h1, [role=heading]')].find(isInReach);

function focus(element: HTMLElement): void {
  // A headline is no stop for the keyboard, and takes the focus all the same.
  if (element.tabIndex < 0) element.tabIndex = -1;
  element.focus({ preventScroll: true }); // the screen may still be sliding in
}

let search: ReturnType<typeof setTimeout> | undefined;

/** Moves the focus as soon as there is something to take it, unless the user is quicker. */
function focusSoon(find: () => HTMLElement | undefined): void {
  clearTimeout(search);
  const before = document.activeElement;
  let patience = PATIENCE_MS;
  // Not at once: the screen that is being left has still to step back.
  const lookSoon = () => {
    search = setTimeout(look, LOOK_AGAIN_MS);
  };
  const look = () => {
    const now = document.activeElement;
    // A dialog or a sheet keeps the focus until it has gone.
    if (isInDialog(now)) return lookSoon();
    if (now !== before && isInReach(now)) return;
    const found = find();
    if (found) return focus(found);
    patience -= LOOK_AGAIN_MS;
    if (patience > 0) lookSoon();
  };
  lookSoon();
}

/** What happens on a screen may have made something new of it: a step that follows another one. */
export const focusHeadline = (): void => focusSoon(findHeadline);

/**
 * Takes the keyboard and the screen reader along when one screen follows another: to the headline of
 * a new one, back to what was pressed on one that has been left before.
 */
export function followScreens() {
  let screen: string | undefined;
  const pressed = new Map<string, HTMLElement>();
  const listening = new AbortController();

  document.addEventListener(
    'focusin',
    ({ target }) => {
      if (screen && isInReach(target as Element) && !isInDialog(target as Element))
        pressed.set(screen, target as HTMLElement);
    },
    { signal: listening.signal },
  );

  return {
    /** `next` names a screen for as long as it is open. */
    show(next: string) {
      const isStart = screen === undefined;
      if (next === screen) return;
      screen = next;
      for (const [name, { isConnected }] of pressed) if (!isConnected) pressed.delete(name);
      const { activeElement } = document;
      const isAtWork = isInReach(activeElement) && activeElement.matches('[role=tab], input, textarea');
      if (isStart || isAtWork) return;
      focusSoon(() => {
        const last = pressed.get(next);
        // In a field the phone would show its keyboard.
        return isInReach(last) && !last.matches('input, textarea') ? last : findHeadline();
      });
    },
    stop() {
      clearTimeout(search);
      listening.abort();
    },
  };
}
