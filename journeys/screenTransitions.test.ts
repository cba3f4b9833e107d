import { expect } from 'vitest';
import type { OpenPhone } from './appUnderTest.ts';
import { it } from './fixtures.ts';

it.override('appOptions', { reducesMotion: false });

it('a lamp’s screen slides over the list and the tabs, and back, without moving them', async ({ phone }) => {
  const opening = await watchPositions(phone);
  await phone.press('Sofa lamp');
  await phone.text('Kitchen lamp').waitFor({ state: 'hidden' });
  const positions = await opening.stop();
  expect(positions).toHaveLength(1);

  const closing = await watchPositions(phone);
  await phone.press('back');
  await untilSlidAway(phone, 'back');
  expect(await closing.stop()).toEqual(positions);
});

it('the list and the tabs are in their old place when they return from below a form', async ({ phone }) => {
  const idle = await watchPositions(phone);
  await phone.press('Add');
  const positions = await idle.stop();
  await phone.press('Create room');
  await phone.text('Kitchen lamp').waitFor({ state: 'hidden' });

  const closing = await watchPositions(phone);
  await phone.press('close');
  await untilSlidAway(phone, 'close');

  expect(await closing.stop()).toEqual(positions);
});

/** While a screen slides away, it is hidden from screen readers, but still in the document. */
const untilSlidAway = ({ page }: OpenPhone, itsButton: string) =>
  page.locator(`[aria-label="${itsButton}"]`).waitFor({ state: 'detached' });

/** Collects every position that the lower edge of the list and the tabs have, until `stop` returns them. */
async function watchPositions({ page }: OpenPhone) {
  const watching = await page.evaluateHandle(() => {
    // The tab's name may also contain the number of updates.
    const tab = document.querySelector('[role=tab][aria-label^=Settings]')!;
    let list = document.querySelector('[aria-label="Sofa lamp"]')!;
    while (getComputedStyle(list).overflowY !== 'auto') list = list.parentElement!;
    const seen = new Set<string>();
    let frame = requestAnimationFrame(look);
    function look() {
      const { bottom, height } = list.getBoundingClientRect();
      const { left, top } = tab.getBoundingClientRect();
      // The list has no height while a form covers it.
      if (height > 0) seen.add([bottom, left, top].map(Math.floor).join());
      frame = requestAnimationFrame(look);
    }
    return {
      end() {
        cancelAnimationFrame(frame);
        return [...seen];
      },
    };
  });
  return { stop: () => watching.evaluate((watch) => watch.end()) };
}
