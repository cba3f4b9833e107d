/** Taps twice on the upper left corner of an area, whatever is there. The first tap has to remove what it hits. */
export async function doubleTapAt(area: DOMRect): Promise<void> {
  const findElement = () => document.elementFromPoint(area.x + 10, area.y + 10) as HTMLElement;
  const firstElement = findElement();
  const removed = untilRemoved(firstElement);
  firstElement.click();
  await removed;

  findElement().click();
}

/** Resolves as soon as the element has disappeared. Polling would notice that too late for a double tap. */
function untilRemoved(element: HTMLElement): Promise<void> {
  return new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      if (element.isConnected) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(document.body, { childList: true, subtree: true });
  });
}
