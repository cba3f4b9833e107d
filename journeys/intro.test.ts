import { expect } from 'vitest';
import { it } from './fixtures.ts';
import type { AppUnderTest, OpenPhone } from './testedApp.ts';

it('the pages of the intro can be swiped, and the last one can be used while it still slides in', async ({
  app,
}) => {
  const phone = await openIntro(app);
  await swipeToNextPage(phone);
  await untilInPlace(phone, 'Switch on');
  await swipeToNextPage(phone);
  await untilInPlace(phone, 'Connect');

  // The page slides by the clock. So if the clock stops 50 ms after the swipe, the page stays where it is by then.
  const now = Date.now();
  await phone.page.clock.setFixedTime(now);
  await swipeToNextPage(phone);
  await phone.page.clock.setFixedTime(now + 50);

  await phone.button('Sign up').waitFor();
  expect(await distanceOf(phone, 'Enjoy')).toBeGreaterThan(0);
});

/** Opens the app on a new phone. Its intro can be swiped once all pages have their place next to each other. */
async function openIntro(app: AppUnderTest): Promise<OpenPhone> {
  const phone = await app.openPhone({ browser: { hasTouch: true } });
  const secondPage = phone.page.getByRole('heading', { name: 'Switch on', includeHidden: true });
  await secondPage.waitFor({ state: 'attached' });
  return phone;
}

const swipeToNextPage = (phone: OpenPhone) => phone.swipe({ x: 320, y: 300 }, { x: 60, y: 300 });

const untilInPlace = (phone: OpenPhone, title: string) =>
  expect.poll(() => distanceOf(phone, title), { message: `pixels until "${title}" is in place` }).toBe(0);

/** Returns how many pixels the page with this title still has to slide. */
const distanceOf = ({ page }: OpenPhone, title: string) =>
  page.getByRole('heading', { name: title }).evaluate((heading) => {
    const { left, right } = heading.getBoundingClientRect();
    return Math.round(Math.abs(left + right - innerWidth) / 2);
  });
