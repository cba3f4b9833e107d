import { afterAll, beforeAll, describe, expect, it, onTestFinished } from 'vitest';
import { FailingHome, type Mistake } from './testing/FailingHome';

const SEEDS = Array.from({ length: 40 }, (_, index) => index + 1);

// Lamps lose power, the phone leaves the Wi-Fi, the cloud goes down, the user logs out, and all of them come back.
describe.each(SEEDS)('with 150 failures and repairs in random order (seed %d)', (seed) => {
  let home: FailingHome;

  beforeAll(async () => {
    home = new FailingHome(seed);
    await home.letRandomEventsHappen(150);
    await home.repairEverything();
  });
  afterAll(() => home.stop());

  it.each<Mistake>([
    'connects a lamp while nobody is logged in',
    'shows a lamp as connected without a way to send it commands',
    'gives a connection through the cloud an address at home',
    'moves a lamp to the cloud while its link at home works',
    'changes a lamp’s new connection when its old one ends', // which the phone may notice late
  ])('the app never %s', (mistake) => {
    expect(home.whenAppMadeMistake(mistake)).toBe('never'); // a failure lists the events that led to the mistake
  });

  it('the app connects every lamp at home after the last repair', () => {
    expect(home.routes(), home.history).toEqual({
      lamp: 'local connected',
      'lamp-unknown-to-cloud': 'local connected',
      'newer-lamp': 'local connected',
    });
    expect(home.sockets.size, home.history).toBe(2); // the newer lamp needs no socket
  });
});

// Without these events, the tests above would prove little.
it('the random events include logouts, both routes to a lamp, and ends of old links', async () => {
  const home = new FailingHome(3); // one of the seeds above
  onTestFinished(() => home.stop());

  await home.letRandomEventsHappen(150);

  expect(home.history).toContain('the user logs out');
  expect(home.history).toContain('the connection of lamp is now: local connected');
  expect(home.history).toContain('the connection of lamp is now: cloud connected');
  expect(home.history).toContain('an old link of newer-lamp ends');
});
