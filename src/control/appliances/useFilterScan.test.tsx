import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { createDeferred } from '#/core/testing/createDeferred';
import { deviceActions } from '#/devices/devicesSlice';
import type { ScannedCode } from '#/platform/camera';
import { drawHook } from '../testing/drawHook';
import { openTestControls } from '../testing/openTestControls';
import { useFilterScan } from './useFilterScan';

// The user scans the code on a new filter. The cloud first checks the code, and then binds the filter to the purifier.

const KEY = 'F10002-7K2M';
/** The code on a filter is an address. The filter's key follows the first "/c/". */
const filterCode: ScannedCode = { type: 'qr', value: `https://tovra.example/c/${KEY}/c/other` };
const filterInfo = { modelNo: 'F10002' };

// What a scan resolves to.
const FOUND = { isFound: true, filterInfo };
const NOT_FOUND = { isFound: false };
const IGNORED = undefined;
const CLOUD_IS_DOWN = 'unreachable'; // the code may still be valid

let home: ReturnType<typeof openTestControls>;
let camera: ReturnType<typeof drawHook<ReturnType<typeof useFilterScan>>>;
const checkCode = vi.fn<(key: string) => Promise<{ success: boolean } | undefined>>();
const bindFilter = vi.fn<(key: string, purifier: string) => Promise<typeof filterInfo | undefined>>();
beforeEach(() => {
  home = openTestControls();
  home.addDevice('purifier', {});
  checkCode.mockReset().mockResolvedValue({ success: true });
  bindFilter.mockReset().mockResolvedValue(filterInfo);
  const cloud = drawHook(home, useApi).result;
  vi.spyOn(cloud, 'checkFilterCode').mockImplementation(checkCode);
  vi.spyOn(cloud, 'createRelationWithFilterCodeAndLocalDeviceId').mockImplementation(bindFilter);
  camera = drawHook(home, () => useFilterScan('purifier'));
});
afterEach(() => {
  vi.restoreAllMocks();
});

const scan = (code: ScannedCode) => camera.result.scan([code]);
const getStoredFilter = () => home.store.getState().devices.purifier?.filterInfo;

it('a scanned filter is checked, bound to the purifier and stored', async () => {
  expect(await scan(filterCode)).toEqual(FOUND);

  expect(checkCode.mock.calls).toEqual([[KEY]]);
  expect(bindFilter.mock.calls).toEqual([[KEY, 'purifier']]);
  expect(getStoredFilter()).toEqual(filterInfo);
});

it('further codes are ignored until the first one has been checked and bound', async () => {
  const binding = createDeferred<typeof filterInfo>();
  bindFilter.mockReturnValueOnce(binding.promise);

  const firstScan = scan(filterCode);
  expect(await scan(filterCode)).toBe(IGNORED); // while the first one is being checked

  await expect.poll(() => bindFilter.mock.calls).toHaveLength(1);
  expect(await scan(filterCode)).toBe(IGNORED); // while the first one is being bound

  binding.resolve(filterInfo);
  expect(await firstScan).toEqual(FOUND);
  expect(checkCode).toHaveBeenCalledOnce();
});

// After each of these, the next code can be scanned.
describe('no filter is found', () => {
  it.each<[string, ScannedCode]>([
    ['if the code is of another type', { ...filterCode, type: 'ean13' }],
    ['if the code is another maker’s', { ...filterCode, value: 'https://other.example/c/F10002' }],
  ])('%s', async (_, otherCode) => {
    expect(await scan(otherCode)).toEqual(NOT_FOUND);
    expect(getStoredFilter()).toBeUndefined();
    expect(await scan(filterCode)).toEqual(FOUND);
  });

  it.each([
    ['if the cloud doesn’t know the code', checkCode],
    ['if the cloud doesn’t bind the filter', bindFilter],
  ])('%s', async (_, request) => {
    request.mockResolvedValueOnce(undefined);
    expect(await scan(filterCode)).toEqual(NOT_FOUND);
    expect(getStoredFilter()).toBeUndefined();
    expect(await scan(filterCode)).toEqual(FOUND);
  });
});

it.each([
  ['check the code', checkCode],
  ['bind the filter', bindFilter],
])('a code can be scanned again if the cloud is down when it should %s', async (_, request) => {
  request.mockRejectedValueOnce(new Error('no response'));
  expect(await scan(filterCode)).toBe(CLOUD_IS_DOWN);
  expect(await scan(filterCode)).toEqual(FOUND);
});

describe('a purifier that is removed during a scan', () => {
  const removePurifier = () => home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'purifier' }));

  it('uses up no filter', async () => {
    checkCode.mockImplementationOnce(async () => {
      removePurifier();
      return { success: true };
    });
    expect(await scan(filterCode)).toBe(IGNORED);
    expect(bindFilter).not.toHaveBeenCalled();
  });

  it('isn’t added again', async () => {
    bindFilter.mockImplementationOnce(async () => {
      removePurifier();
      return filterInfo;
    });
    expect(await scan(filterCode)).toBe(IGNORED);
    expect(home.store.getState().devices).toEqual({});
  });
});
