import { afterEach, beforeEach, describe, expect, it, type MockInstance, vi } from 'vitest';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { ProductIds } from '#/core/productIds';
import { createDeferred } from '#/core/testing/createDeferred';
import { deviceActions } from '#/devices/devicesSlice';
import type { ScannedCode } from '#/platform/camera';
import { drawHook } from '../testing/drawHook';
import { openTestControls } from '../testing/openTestControls';
import { useFilterScan } from './useFilterScan';

// The user scans the code on a new filter. The cloud first checks the filter, and then binds it to the purifier.

/** The filter's key follows the first "/c/". */
const filterCode = { type: 'qr', value: 'https://tovra.example/c/F10002-7K2M/c/other' };
const filterInfo = { modelNo: 'F10002' };

let home: ReturnType<typeof openTestControls>;
let scan: (code: ScannedCode) => Promise<unknown>;
let checkFilter: MockInstance<CloudApi['checkFilterCode']>;
let bindFilter: MockInstance<CloudApi['createRelationWithFilterCodeAndLocalDeviceId']>;
beforeEach(() => {
  home = openTestControls();
  home.addDevice('purifier', {}, { productId: ProductIds.AIR_PUVRA });
  const api = drawHook(home, useApi).result; // All hooks get the same object.
  checkFilter = vi.spyOn(api, 'checkFilterCode').mockResolvedValue({ success: true });
  bindFilter = vi.spyOn(api, 'createRelationWithFilterCodeAndLocalDeviceId').mockResolvedValue(filterInfo);
  const scanner = drawHook(home, () => useFilterScan('purifier'));
  scan = (code) => scanner.result.scan([code]);
});
afterEach(() => {
  vi.restoreAllMocks();
});

const getPurifier = () => home.store.getState().devices.purifier;
const removePurifier = () => home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'purifier' }));

it('a scanned filter is checked, bound to the purifier and stored', async () => {
  expect(await scan(filterCode)).toEqual({ isFound: true, filterInfo });

  expect(checkFilter.mock.calls).toEqual([['F10002-7K2M']]);
  expect(bindFilter.mock.calls).toEqual([['F10002-7K2M', 'purifier']]);
  expect(getPurifier()?.filterInfo).toEqual(filterInfo);
});

it('further codes are ignored until the first one has been checked and bound', async () => {
  const binding = createDeferred<typeof filterInfo>();
  bindFilter.mockReturnValueOnce(binding.promise);

  const firstScan = scan(filterCode);
  const scanDuringCheck = await scan(filterCode);
  await expect.poll(() => bindFilter.mock.calls).toHaveLength(1);
  const scanDuringBinding = await scan(filterCode);
  binding.resolve(filterInfo);

  expect(await firstScan).toEqual({ isFound: true, filterInfo });
  expect(scanDuringCheck).toBeUndefined();
  expect(scanDuringBinding).toBeUndefined();
  expect(checkFilter).toHaveBeenCalledOnce();
});

interface FailingScan {
  code?: ScannedCode;
  /** Makes the cloud fail once. */
  breakCloud?: () => void;
  expected: unknown;
}

it.each<[string, FailingScan]>([
  ['the code is of another type', { code: { ...filterCode, type: 'ean13' }, expected: { isFound: false } }],
  [
    'the code is another maker’s',
    { code: { type: 'qr', value: 'https://other.example/c/F10002' }, expected: { isFound: false } },
  ],
  [
    'the cloud doesn’t know the filter',
    { breakCloud: () => checkFilter.mockResolvedValueOnce(undefined), expected: { isFound: false } },
  ],
  [
    'the cloud doesn’t bind the filter',
    { breakCloud: () => bindFilter.mockResolvedValueOnce(undefined), expected: { isFound: false } },
  ],
  [
    'the cloud doesn’t respond when it should check the filter',
    {
      breakCloud: () => checkFilter.mockRejectedValueOnce(new Error('no response')),
      expected: 'unreachable',
    },
  ],
  [
    'the cloud doesn’t respond when it should bind the filter',
    { breakCloud: () => bindFilter.mockRejectedValueOnce(new Error('no response')), expected: 'unreachable' },
  ],
])('no filter is stored if %s, and the next code can be scanned', async (_, failure) => {
  const { code = filterCode, breakCloud, expected } = failure;
  breakCloud?.();

  expect(await scan(code)).toEqual(expected);
  expect(getPurifier()).toBeDefined();
  expect(getPurifier()?.filterInfo).toBeUndefined();

  expect(await scan(filterCode)).toEqual({ isFound: true, filterInfo });
});

describe('if the user removes the purifier', () => {
  it('while the filter is being checked, the filter isn’t bound', async () => {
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

    expect(await scan(filterCode)).toBeUndefined();
    expect(getPurifier()).toBeUndefined();
  });
});
