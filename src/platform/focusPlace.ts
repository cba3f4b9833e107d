export const HEADLINES = 'h1, [role=heading]';
export const DIALOGS = 'dialog, [aria-modal=true]';
const CONTROLS = 'button, a[href], [tabindex="0"]';

const COVERED = '[aria-hidden=true], [inert]';

/** Whether an element can have the focus now. */
export const isInReach = (element: Element | null | undefined): element is HTMLElement =>
  element instanceof HTMLElement &&
  element !== document.body &&
  element.isConnected &&
  element.checkVisibility({ visibilityProperty: true }) &&
  !element.matches(':disabled') &&
  !element.closest(COVERED);

/** There the phone would show its keyboard. */
const FIELDS = 'input, textarea';

/** The key that took something away must not switch something else, nor a row slide aside for what it hides. */
const canTakeOver = (element: Element): element is HTMLElement =>
  isInReach(element) &&
  !element.matches(`${FIELDS}, [role=switch]`) &&
  element.checkVisibility({ opacityProperty: true });

const findIn = (part: Element, what: string): HTMLElement[] =>
  [part, ...part.querySelectorAll(what)]
    .filter((element) => element.matches(what))
    .filter((element) => canTakeOver(element));

/** One of the elements around a place, and which of its children led there. */
interface Surrounding {
  /** Weak, or a screen would be kept after it has been closed. */
  element: WeakRef<Element>;
  child: number;
  /** Rows of a list share it. */
  look: string;
}

function findNear(surroundings: readonly Surrounding[]): HTMLElement | undefined {
  for (const { element, child, look } of surroundings) {
    const around = element.deref();
    if (!around?.isConnected) continue;
    const parts = [...around.children];
    for (const part of parts.slice(child)) {
      const [next] = findIn(part, CONTROLS);
      if (next) return next;
    }
    for (const part of parts.slice(0, child).reverse()) {
      const before = findIn(part, `${CONTROLS}, ${HEADLINES}`);
      if (before.length > 0) return part.className === look ? before[0] : before.at(-1);
    }
  }
  return undefined;
}

/** Remembers where an element is. The answer is that element while it can take the focus, then what is beside it. */
export function rememberPlace(element: HTMLElement): () => HTMLElement | undefined {
  const itself = new WeakRef(element);
  const surroundings: Surrounding[] = [];
  for (let at: Element = element; at.parentElement; at = at.parentElement) {
    const child = [...at.parentElement.children].indexOf(at);
    surroundings.push({ element: new WeakRef(at.parentElement), child, look: at.className });
  }
  return () => {
    const last = itself.deref();
    if (isInReach(last) && !last.matches(FIELDS)) return last;
    // On a screen that is covered now it has not gone.
    return last?.isConnected && last.closest(COVERED) ? undefined : findNear(surroundings);
  };
}
