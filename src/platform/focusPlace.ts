export const HEADLINES = 'h1, [role=heading]';
export const DIALOGS = 'dialog, [aria-modal=true]';
const CONTROLS = 'button, a[href], [tabindex="0"]';

const COVERED = '[aria-hidden=true], [inert]';

export const isFocusable = (element: Element | null | undefined): element is HTMLElement =>
  element instanceof HTMLElement &&
  element !== document.body &&
  element.isConnected &&
  element.checkVisibility({ visibilityProperty: true }) &&
  !element.matches(':disabled') &&
  !element.closest(COVERED);

/** Elements that open the phone's keyboard when they get the focus. */
const FIELDS = 'input, textarea';

/**
 * Whether an element may get the focus when another one has disappeared. Switches may not, since the key press that
 * removed the other element could toggle them too. The hidden buttons of a `Swipeout` row may not, since the row would
 * slide open.
 */
const canTakeOver = (element: Element): element is HTMLElement =>
  isFocusable(element) &&
  !element.matches(`${FIELDS}, [role=switch]`) &&
  element.checkVisibility({ opacityProperty: true });

const findFocusTargets = (root: Element, selector: string): HTMLElement[] =>
  [root, ...root.querySelectorAll(selector)]
    .filter((element) => element.matches(selector))
    .filter((element) => canTakeOver(element));

/** An ancestor of a remembered element, and the index of its child that contains the element. */
interface Ancestor {
  /** A weak reference, so that a closed screen can be garbage-collected. */
  element: WeakRef<Element>;
  child: number;
  /** The class name of the child at this index. Siblings with the same class name are rows of the same list. */
  className: string;
}

function findNear(ancestors: readonly Ancestor[]): HTMLElement | undefined {
  for (const { element, child, className } of ancestors) {
    const parent = element.deref();
    if (!parent?.isConnected) continue;
    const parts = [...parent.children];
    for (const part of parts.slice(child)) {
      const [next] = findFocusTargets(part, CONTROLS);
      if (next) return next;
    }
    for (const part of parts.slice(0, child).reverse()) {
      const before = findFocusTargets(part, `${CONTROLS}, ${HEADLINES}`);
      if (before.length > 0) return part.className === className ? before[0] : before.at(-1);
    }
  }
  return undefined;
}

/**
 * Remembers where an element is. The returned function returns the element, or its closest neighbour if the element can
 * no longer receive the focus.
 */
export function rememberPlace(element: HTMLElement): () => HTMLElement | undefined {
  const reference = new WeakRef(element);
  const ancestors: Ancestor[] = [];
  for (let at: Element = element; at.parentElement; at = at.parentElement) {
    const child = [...at.parentElement.children].indexOf(at);
    ancestors.push({ element: new WeakRef(at.parentElement), child, className: at.className });
  }
  return () => {
    const last = reference.deref();
    if (isFocusable(last) && !last.matches(FIELDS)) return last;
    // An element that is only covered by another screen isn't replaced by a neighbour.
    return last?.isConnected && last.closest(COVERED) ? undefined : findNear(ancestors);
  };
}
