import { DIALOGS } from './focusPlace';

/** The second half of a double click is meant for what has opened a dialog or a sheet, and hits nothing in there. */
export function guardDoubleClicks(): () => void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  let openBefore = new WeakSet<Element>();

  const guard = (event: MouseEvent) => {
    if (event.detail < 2) return;
    const dialog = (event.target as Element).closest(DIALOGS);
    if (!dialog || openBefore.has(dialog)) return;
    event.stopPropagation();
    event.preventDefault();
    // Who goes on clicking means what he sees by then.
    if (event.type === 'click') openBefore.add(dialog);
  };
  const look = ({ detail }: MouseEvent) => {
    if (detail < 2) openBefore = new WeakSet(document.querySelectorAll(DIALOGS));
  };
  window.addEventListener('mousedown', look, options);
  // Sheets are closed by the one, buttons pressed by the other.
  for (const half of ['mousedown', 'click'] as const) window.addEventListener(half, guard, options);
  return () => listening.abort();
}
