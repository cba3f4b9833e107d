import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach } from 'vitest';

let root: Root | undefined;
let content: ReactNode;

/** What it still has to do must not happen to the next test. */
afterEach(() => {
  root?.unmount();
  root = undefined;
});

/**
 * Draws a page for a test, in place of that of the test before. React adds most listeners some
 * milliseconds after a thing can be seen; here they are there when this returns.
 */
export function drawPage(children: ReactNode): void {
  root?.unmount();
  document.body.innerHTML = '<div id="root"></div>';
  root = createRoot(document.getElementById('root')!);
  redraw(children);
}

/** Draws what has changed since then, or something else in its place, and lets that listen, too. */
export function redraw(children: ReactNode = content): void {
  content = children;
  flushSync(() => root?.render(content));
}
