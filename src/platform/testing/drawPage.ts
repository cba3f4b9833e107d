import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach } from 'vitest';

let root: Root | undefined;
let content: ReactNode;

/** Unmounts the page, so that its pending work doesn't affect the next test. */
afterEach(() => {
  root?.unmount();
  root = undefined;
});

/**
 * Renders a page for a test, in place of the previous one. React normally adds most listeners some milliseconds after
 * an element becomes visible. Here, all listeners are in place when this function returns.
 */
export function drawPage(children: ReactNode): void {
  root?.unmount();
  document.body.innerHTML = '<div id="root"></div>';
  root = createRoot(document.getElementById('root')!);
  redraw(children);
}

/** Renders the page again, or other content in its place, with all listeners. */
export function redraw(children: ReactNode = content): void {
  content = children;
  flushSync(() => root?.render(content));
}
