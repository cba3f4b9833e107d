import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { type HomeWithSchedules, startHomeWithSchedules } from './testing/startHomeWithSchedules';

let home: HomeWithSchedules;
beforeAll(async () => {
  home = await startHomeWithSchedules();
});
afterEach(() => home.endTest());
afterAll(() => home.close());

// Lamps store timers and routines. If another phone has deleted a routine, the app removes it from the lamp. But only the
// cloud knows which routines were deleted.
it('the app removes nothing from a lamp while the cloud is down', async () => {
  await home.storeOnLamp('5-minute timer', 'routine', 'deleted routine');
  home.takeCloudDown();

  await home.openApp();
  await home.giveAppTimeForRemovals();

  expect(home.schedulesOnLamp()).toEqual(['5-minute timer', 'routine', 'deleted routine']);
});

it('the app removes only the deleted routine from a lamp once the cloud is back', async () => {
  await home.storeOnLamp('5-minute timer', 'routine', 'deleted routine');
  home.takeCloudDown();
  await home.openApp();

  home.bringCloudBack();

  await vi.waitFor(() => expect(home.schedulesOnLamp()).toEqual(['5-minute timer', 'routine']));
});

it('a timer still switches its lamp on after the cloud was down', async () => {
  await home.storeOnLamp('5-minute timer', 'routine', 'deleted routine');
  home.takeCloudDown();
  await home.openApp();
  home.bringCloudBack();
  await vi.waitFor(() => expect(home.schedulesOnLamp()).not.toContain('deleted routine'));

  home.switchLampOff();
  home.letMinutesPass(5);

  expect(home.isLampOn()).toBe(true);
});
