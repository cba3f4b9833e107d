import { afterEach, beforeEach, expect, it } from 'vitest';
import { seedHome } from './seedHome.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

const WEEK = 7 * 24 * 3_600_000;

let home: TestHome;
beforeEach(async () => {
  home = await startTestHome();
  await seedHome(home);
});
afterEach(() => home.close());

it('an inhabited home has a lamp that turns on in the morning', () => {
  const lamp = home.device('Bedside lamp');
  lamp.change({ status: 'off' });

  home.clock.advance(WEEK);

  expect(lamp.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
});

it('an inhabited home has a strip that follows the music', () => {
  expect(home.device('Shelf strip').state).toMatchObject({ status: 'on', external: { mode: 'EXT_UDP' } });
});

it('an inhabited home has a purifier that runs at full power when the vacuum starts', async () => {
  home.device('Robot vacuum').change({ cleaning: 'on' });

  await expect.poll(() => home.device('Air purifier').state).toMatchObject({ run_mode: 0, p_level: 3 });
});
