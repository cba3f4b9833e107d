import { expect, it } from 'vitest';
import { startSetup } from './testing/startSetup';

// At the end of a setup, the app searches the home network for the new lamp: it scans the network every three seconds.

it('the app connects to the new lamp at the next scan after the lamp has announced itself', async () => {
  const setup = startSetup();
  setup.appSearchesForLamp();
  await setup.seconds(30);
  expect(setup.state()).toBe('searching for lamp');
  expect(setup.connection()).toBe('none');

  setup.lampAnnouncesItself();
  await setup.seconds(3);

  expect(setup.connection()).toBe('local connected');
});

it('the setup ends three seconds after the app has connected to the lamp', async () => {
  const setup = startSetup();
  setup.appSearchesForLamp();
  setup.lampAnnouncesItself();
  await setup.seconds(3);
  expect(setup.connection()).toBe('local connected');

  await setup.seconds(3);

  expect(setup.state()).toBe('ended');
});

it('the setup also ends if the app has searched for another lamp in the meantime', async () => {
  const setup = startSetup();
  setup.appSearchesForLamp();
  await setup.seconds(30);
  setup.appSearchesForOtherLamp();
  setup.appSearchesForLamp();

  setup.lampAnnouncesItself();
  await setup.seconds(3);
  expect(setup.connection()).toBe('local connected');

  await setup.seconds(3);
  expect(setup.state()).toBe('ended'); // and so have both earlier searches
});
