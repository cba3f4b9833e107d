/*
 * Plays through the use of a filter's code from the app's side: checking it, assigning the filter,
 * scanning it again and trying it from a second account. Each test gets a new home, because
 * assigning a filter changes the cloud's data and would affect the next test.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../../testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';

const DAY = 24 * 3_600_000;

let home: SimulatedHome;
let demo: CloudCaller;
beforeEach(async () => {
  home = await startSimulatedHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterEach(() => home.close());

/** Assigns the filter with the code F10001-7K2M to the air purifier. */
const useFilter = (caller: CloudCaller) =>
  caller('POST /qr-code-devices', {
    key: 'F10001-7K2M',
    localDeviceId: home.device('Air purifier').deviceId,
  });

// Filters have a QR code with a link such as https://tovra.example/c/F10001-7K2M.
it('only codes of filters are recognised', async () => {
  expect((await demo('POST /c/F10001-7K2M')).body).toEqual({ success: true });
  expect((await demo('POST /c/nonsense')).body).toEqual({ success: false });
});

describe('a filter that is in use', () => {
  it('stays the same, and counts only once, if it is scanned again', async () => {
    const firstAnswer = await useFilter(demo);
    expect(firstAnswer).toMatchObject({ status: 200, body: { modelNo: 'F10001' } });

    // If the second scan restarted the filter's life, `validUntil` would now be a day later and
    // the answers would differ.
    home.clock.advance(DAY);

    expect(await useFilter(demo)).toEqual(firstAnswer);
    const { body: usage } = await demo('GET /qr-code-devices/filter-usage');
    // Two, because the purifier came with a filter of its own.
    expect(usage).toMatchObject({ count: 2, target: 8 });
  });

  it('can’t be used by another account', async () => {
    // Without this step, the code would still be free and the stranger could use it.
    await useFilter(demo);
    const stranger = await createCaller(home.cloud).register('filters@tovra.example');

    expect((await stranger('POST /c/F10001-7K2M')).body).toEqual({ success: false });
    // The check answers `success: false`, while the attempt to assign the filter fails with 409.
    expect(await useFilter(stranger)).toMatchObject({ status: 409 });
  });
});
