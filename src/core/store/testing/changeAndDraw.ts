import { redraw } from '#/platform/testing/drawPage';

/** Changes a store whose components render once per frame, and waits until they have rendered. */
export async function changeAndDraw(change: () => void): Promise<void> {
  change();
  await new Promise(requestAnimationFrame);
  redraw();
}
