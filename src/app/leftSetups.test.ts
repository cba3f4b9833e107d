import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { type LampSetUps, startLampSetUps } from './testing/startLampSetUps';
import { firstGenerationLamp } from './testing/startTestSetUp';

// During a setup, the phone joins the new device's own Wi-Fi. There, it can reach neither the home nor the cloud.

let setUp: LampSetUps;
beforeAll(async () => {
  setUp = await startLampSetUps();
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

it('after the user has left a setup, the app reaches the home and the cloud again', async () => {
  const kitchenLamp = setUp.home.device('Kitchen lamp');
  kitchenLamp.change({ status: 'off' });
  await setUp.findNewLamp(firstGenerationLamp);
  await expect(setUp.reachCloud()).rejects.toThrow();

  setUp.leave();

  await vi.waitFor(() => setUp.reachCloud());
  await setUp.switchOn(kitchenLamp);
  await vi.waitFor(() => expect(kitchenLamp.state.status).toBe('on'));
});

it('the app refuses to set up a pet fountain, which needs another app', async () => {
  await setUp.findPetFountain();

  setUp.tapNext();

  await setUp.untilStep('unsupported device');
  await vi.waitFor(() => setUp.reachCloud()); // the phone has left the fountain's Wi-Fi
});
