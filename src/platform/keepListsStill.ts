/**
 * Safari takes every held mouse for one that marks text. Once it is beyond the edge of a list or a time wheel, that
 * scrolls by itself, although the mouse holds a slider or the wheel. Only the text of a field can be marked.
 */
export function keepListsStill(): () => void {
  const listening = new AbortController();
  const move = (event: PointerEvent) => {
    if (event.pointerType !== 'mouse' || event.buttons === 0) return;
    if (!document.activeElement?.matches('input, textarea')) event.preventDefault();
  };
  window.addEventListener('pointermove', move, { signal: listening.signal });
  return () => listening.abort();
}
