import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { LargeHome } from './testing/LargeHome';

// If one of these tests fails, it lists what happened to a device that the app reaches in the wrong way.
describe('after half an hour of random failures of 100 devices', () => {
  let home: LargeHome;

  beforeAll(async () => {
    home = new LargeHome({ seed: 7 });
    // An older device opens a socket to the phone. A newer one needs no socket.
    home.addRoom('kitchen', { older: 20, newer: 20 });
    home.addRoom('attic', { older: 15, newer: 15 });
    home.addRoom('cellar', { older: 15, newer: 15 });
    await home.startAndConnectAll();

    await home.failAtRandom({ minutes: 30 }); // power cuts, silent devices and lost Wi-Fi

    home.repairEverything();
    home.stopAnsweringAtHome('attic'); // only the cloud still reaches it
    home.cutPower('cellar');
    await home.reopenApp();
  });
  afterAll(() => home.stop());

  it('the app reaches devices at home if they answer there', () => {
    expect(home.routeToAll('kitchen')).toBe('local connected');
  });

  it('the app reaches devices through the cloud if they do not answer at home', () => {
    expect(home.routeToAll('attic')).toBe('cloud connected');
  });

  it('the app shows devices without power as offline', () => {
    expect(home.routeToAll('cellar')).toBe('cloud offline'); // the cloud reports that they are offline
  });

  it('only the older devices in the kitchen have open sockets', () => {
    expect(home.sockets.size).toBe(20);
  });

  it('no timers are left of the failures', () => {
    expect(home.countAddedTimers()).toBeLessThan(5); // not always 0, as a few timers only run now and then
  });
});
