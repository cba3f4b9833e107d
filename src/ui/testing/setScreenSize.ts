import { onTestFinished } from 'vitest';
import { page } from 'vitest/browser';

/** Changes the size of the phone's screen until the end of the test, in points. */
export async function setScreenSize({ width, height }: { width: number; height: number }): Promise<void> {
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  await page.viewport(width, height);
}
