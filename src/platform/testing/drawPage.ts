import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';

let root: Root | undefined;
let content: ReactNode;

/**
 * Draws a page for a test, in place of that of the test before. React adds most listeners some
 * milliseconds after a thing can be seen; here they are there when this returns.
 */
export function drawPage(children: ReactNode): void {
  root?.unmount();
  document.body.innerHTML = '<div id="root"></div>';
  root = createRoot(document.getElementById('root')!);
  content = children;
  finishDrawing();
}

/** Draws what has changed since then, and lets that listen, too. */
export const finishDrawing = (): void => flushSync(() => root?.render(content));
