import { expect } from 'vitest';
import type { OpenPhone } from './appUnderTest.ts';
import { it } from './fixtures.ts';
import { swipe } from './swipe.ts';

it.override('appOptions', { reducesMotion: false });

it('the pages of the intro can be swiped, and used while they still slide in', async ({ app }) => {
  const phone = await app.openPhone({ browser: { hasTouch: true } });
  await untilSwipeable(phone);
  for (const title of ['Switch on', 'Connect']) {
    await swipeToNextPage(phone);
    await expect.poll(() => distanceOf(phone, title)).toBe(0);
  }

  // A page's position depends on the clock. While the time is fixed, the page can't reach its place, however long the
  // button takes to appear.
  const now = Date.now();
  await phone.page.clock.setFixedTime(now);
  await swipeToNextPage(phone);
  await phone.page.clock.setFixedTime(now + 50);

  await phone.button('Sign up').waitFor();
  expect(await distanceOf(phone, 'Enjoy')).toBeGreaterThan(0);
});

/** Once the pages have been measured, they are placed next to each other, and can be swiped. */
const untilSwipeable = ({ page }: OpenPhone) =>
  page.getByRole('heading', { name: 'Switch on', includeHidden: true }).waitFor({ state: 'attached' });

const swipeToNextPage = ({ page }: OpenPhone) => swipe(page, { x: 320, y: 300 }, { x: 60, y: 300 });

/** Returns how many pixels the page with this title still has to slide. */
const distanceOf = ({ page }: OpenPhone, title: string) =>
  page.getByRole('heading', { name: title }).evaluate((heading) => {
    const { left, right } = heading.getBoundingClientRect();
    return Math.round(Math.abs(left + right - innerWidth) / 2);
  });
