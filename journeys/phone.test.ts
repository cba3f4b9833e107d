import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';

let app: AppUnderTest;
beforeAll(async () => {
  app = await startAppUnderTest();
});
afterAll(() => app.close());

const DESK = { width: 1280, height: 900 };

it('has the size of a phone in a wide window', async () => {
  const { page, errors } = await app.openPhone({ browser: { viewport: DESK, screen: DESK } });
  const frame = page.locator('iframe');
  await frame.contentFrame().getByRole('button').first().waitFor();
  const { x, width, height } = (await frame.boundingBox())!;
  expect({ x, width, height }).toEqual({ x: (DESK.width - width) / 2, width: 390, height: 844 });
  expect(errors).toEqual([]);
});

it('belongs to the page that was opened last, until the older one takes it back', async () => {
  const { phone, page: older } = await app.openPhone();
  const takeBack = older.getByRole('button', { name: 'Use it here' });
  await older.getByRole('button').first().waitFor();
  expect(await takeBack.count()).toBe(0);

  const newer = await older.context().newPage();
  await newer.goto(phone.url);
  await takeBack.click();
  await newer.getByRole('button', { name: 'Use it here' }).waitFor();
  await takeBack.waitFor({ state: 'detached' });
});
