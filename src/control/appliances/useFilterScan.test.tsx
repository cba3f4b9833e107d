/*
 * Runs the filter scan hook against a real store and two mocked cloud calls. Each test starts with
 * one purifier and a cloud that accepts the filter, then changes one step: the code, a cloud
 * answer, or the presence of the purifier. The outcome is read from what `scan` resolves to, from
 * the calls the cloud received and from the purifier's record.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { ProductIds } from '#/core/productIds';
import { createDeferred } from '#/core/testing/createDeferred';
import { deviceActions } from '#/devices/devicesSlice';
import type { ScannedCode } from '#/platform/camera';
import { drawHook } from '../testing/drawHook';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { useFilterScan } from './useFilterScan';

// The user scans the code on a new filter. The cloud first checks the filter, and then binds it to the purifier.
const { checkFilter, bindFilter } = vi.hoisted(() => ({
  checkFilter: vi.fn<CloudApi['checkFilterCode']>(),
  bindFilter: vi.fn<CloudApi['createRelationWithFilterCodeAndLocalDeviceId']>(),
}));
// Vitest moves this call above the imports, so the factory can only use the two mocks because
// `vi.hoisted` creates them even earlier.
vi.mock('#/communication/cloud/api/ApiProvider', () => ({
  useApi: () => ({
    checkFilterCode: checkFilter,
    createRelationWithFilterCodeAndLocalDeviceId: bindFilter,
  }),
}));

/** The filter's key follows the first "/c/". */
const filterCode = { type: 'qr', value: 'https://tovra.example/c/F10002-7K2M/c/other' };
const filterInfo = { modelNo: 'F10002' };

let home: TestControls;
/** Resolves to undefined if the scan was ignored or given up, and to "unreachable" if the cloud doesn't respond. */
let scan: (code: ScannedCode) => Promise<unknown>;
beforeEach(() => {
  home = openTestControls();
  // The purifier has to exist before a scan starts. The hook notes at the start whether it knows
  // the device, and only then can it notice a removal later.
  home.addDevice('purifier', {}, { productId: ProductIds.AIR_PUVRA });
  // The reset also drops one-time answers that an earlier test queued but didn't use up.
  checkFilter.mockReset().mockResolvedValue({ success: true });
  bindFilter.mockReset().mockResolvedValue(filterInfo);
  const scanner = drawHook(home, () => useFilterScan('purifier'));
  scan = (code) => scanner.result.scan([code]);
});

const getPurifier = () => home.store.getState().devices.purifier;
const removePurifier = () => home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'purifier' }));

it('a scanned filter is checked, bound to the purifier and stored', async () => {
  expect(await scan(filterCode)).toEqual({ isFound: true, filterInfo });

  // Splitting the code at "/c/" gives three parts, and the second one is the key, so the trailing
  // "other" never reaches the cloud.
  expect(checkFilter.mock.calls).toEqual([['F10002-7K2M']]);
  expect(bindFilter.mock.calls).toEqual([['F10002-7K2M', 'purifier']]);
  expect(getPurifier()?.filterInfo).toEqual(filterInfo);
});

it('further codes are ignored until the first one has been checked and bound', async () => {
  // The test decides when this promise resolves, which keeps the first scan waiting in its binding
  // step.
  const binding = createDeferred<typeof filterInfo>();
  bindFilter.mockReturnValueOnce(binding.promise);

  const firstScan = scan(filterCode);
  // The first scan marks itself as busy before it awaits anything, so this one is turned away even
  // though it starts in the same tick.
  const scanDuringCheck = await scan(filterCode);
  // Waits until the check is over and the binding has begun. Otherwise the next scan might only
  // test the checking step again.
  await expect.poll(() => bindFilter.mock.calls).toHaveLength(1);
  const scanDuringBinding = await scan(filterCode);
  binding.resolve(filterInfo);

  expect(await firstScan).toEqual({ isFound: true, filterInfo });
  expect(scanDuringCheck).toBeUndefined();
  expect(scanDuringBinding).toBeUndefined();
  expect(checkFilter).toHaveBeenCalledOnce();
});

describe('no filter is stored, and the next code can be scanned, if', () => {
  async function expectNoFilterBeforeNextScan(): Promise<void> {
    // Makes sure that the filter is missing from an existing record, and not because the purifier
    // itself is gone.
    expect(getPurifier()).toBeDefined();
    expect(getPurifier()?.filterInfo).toBeUndefined();
    // Succeeds only if the failed scan has cleared its busy mark. Otherwise the result would be
    // undefined.
    expect(await scan(filterCode)).toEqual({ isFound: true, filterInfo });
  }

  it.each([
    ['the code is of another type', { ...filterCode, type: 'ean13' }],
    ['the code is another maker’s', { type: 'qr', value: 'https://other.example/c/F10002' }],
  ])('%s', async (_, code) => {
    // Neither code yields a key, so the scan ends before the cloud is asked. The second one does
    // contain "/c/", but lacks the maker's name.
    expect(await scan(code)).toEqual({ isFound: false });
    await expectNoFilterBeforeNextScan();
  });

  it.each([
    ['the cloud doesn’t know the filter', { step: checkFilter }],
    ['the cloud doesn’t bind the filter', { step: bindFilter }],
  ])('%s', async (_, { step }) => {
    // Affects a single call. If it is the binding that fails, the check before it still succeeds,
    // and the scan after it gets the normal answers again.
    step.mockResolvedValueOnce(undefined);
    expect(await scan(filterCode)).toEqual({ isFound: false });
    await expectNoFilterBeforeNextScan();
  });

  it.each([
    ['the cloud doesn’t respond when it should check the filter', { step: checkFilter }],
    ['the cloud doesn’t respond when it should bind the filter', { step: bindFilter }],
  ])('%s', async (_, { step }) => {
    // A rejection has to be told apart from a negative answer, because it says nothing about
    // whether the filter is valid.
    step.mockRejectedValueOnce(new Error('no response'));
    expect(await scan(filterCode)).toBe('unreachable');
    await expectNoFilterBeforeNextScan();
  });
});

describe('if the user removes the purifier', () => {
  it('while the filter is being checked, the filter isn’t bound', async () => {
    // Removing the purifier inside the mock places the removal after the scan has started and
    // before its answer is looked at.
    checkFilter.mockImplementationOnce(async () => {
      removePurifier();
      return { success: true };
    });

    expect(await scan(filterCode)).toBeUndefined();
    expect(bindFilter).not.toHaveBeenCalled();
  });

  it('while the filter is being bound, the purifier isn’t added again', async () => {
    bindFilter.mockImplementationOnce(async () => {
      removePurifier();
      return filterInfo;
    });

    // The scan looks for the purifier again after the binding and stops before it would dispatch
    // the update with the filter.
    expect(await scan(filterCode)).toBeUndefined();
    expect(getPurifier()).toBeUndefined();
  });
});
