/**
 * Prevents Safari from scrolling while the user drags a slider or a time wheel. Safari treats every mouse drag as a
 * text selection, and scrolls a list or wheel once the mouse is beyond its edge. While a text field has the focus, a
 * drag still selects text.
 */
export function preventDragScrolling(): () => void {
  const listening = new AbortController();
  const move = (event: PointerEvent) => {
    if (event.pointerType !== 'mouse' || event.buttons === 0) return;
    if (!document.activeElement?.matches('input, textarea')) event.preventDefault();
  };
  window.addEventListener('pointermove', move, { signal: listening.signal });
  return () => listening.abort();
}
