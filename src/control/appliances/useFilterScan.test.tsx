import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { createDeferred } from '#/core/testing/createDeferred';
import { deviceActions } from '#/devices/devicesSlice';
import type { ScannedCode } from '#/platform/camera';
import { drawHook } from '../testing/drawHook';
import { openTestControls } from '../testing/openTestControls';
import { useFilterScan } from './useFilterScan';

// The user scans the code on a new filter. The cloud first checks the code, and then binds the filter to the purifier.

/** The code is an address. The filter's key follows the first "/c/". */
const filterCode = { type: 'qr', value: 'https://tovra.example/c/F10002-7K2M/c/other' };
const filterInfo = { modelNo: 'F10002' };

let home: ReturnType<typeof openTestControls>;
let scan: (code: ScannedCode) => Promise<unknown>;
const checkCode = vi.fn<(key: string) => Promise<{ success: boolean } | undefined>>();
const bindFilter = vi.fn<(key: string, purifier: string) => Promise<typeof filterInfo | undefined>>();
beforeEach(() => {
  home = openTestControls();
  home.addDevice('purifier', {});
  checkCode.mockReset().mockResolvedValue({ success: true });
  bindFilter.mockReset().mockResolvedValue(filterInfo);
  const cloudOfAllHooks = drawHook(home, useApi).result;
  vi.spyOn(cloudOfAllHooks, 'checkFilterCode').mockImplementation(checkCode);
  vi.spyOn(cloudOfAllHooks, 'createRelationWithFilterCodeAndLocalDeviceId').mockImplementation(bindFilter);
  const hook = drawHook(home, () => useFilterScan('purifier'));
  scan = (code) => hook.result.scan([code]);
});
afterEach(() => {
  vi.restoreAllMocks();
});

it('a scanned filter is checked, bound to the purifier and stored', async () => {
  expect(await scan(filterCode)).toEqual({ isFound: true, filterInfo });

  expect(checkCode.mock.calls).toEqual([['F10002-7K2M']]);
  expect(bindFilter.mock.calls).toEqual([['F10002-7K2M', 'purifier']]);
  expect(home.store.getState().devices.purifier?.filterInfo).toEqual(filterInfo);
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
  expect(checkCode).toHaveBeenCalledOnce();
});

describe('no filter is found, and the next code can be scanned,', () => {
  async function expectNotFound(code: ScannedCode): Promise<void> {
    expect(await scan(code)).toEqual({ isFound: false });
    expect(home.store.getState().devices.purifier?.filterInfo).toBeUndefined();
    expect(await scan(filterCode)).toEqual({ isFound: true, filterInfo });
  }

  it('if the code is of another type', async () => {
    await expectNotFound({ ...filterCode, type: 'ean13' });
  });

  it('if the code is another maker’s', async () => {
    await expectNotFound({ type: 'qr', value: 'https://other.example/c/F10002' });
  });

  it('if the cloud doesn’t know the code', async () => {
    checkCode.mockResolvedValueOnce(undefined);
    await expectNotFound(filterCode);
  });

  it('if the cloud doesn’t bind the filter', async () => {
    bindFilter.mockResolvedValueOnce(undefined);
    await expectNotFound(filterCode);
  });
});

describe('the code can be scanned again if the cloud doesn’t respond', () => {
  it('when it should check the code', async () => {
    checkCode.mockRejectedValueOnce(new Error('no response'));
    expect(await scan(filterCode)).toBe('unreachable');
    expect(await scan(filterCode)).toEqual({ isFound: true, filterInfo });
  });

  it('when it should bind the filter', async () => {
    bindFilter.mockRejectedValueOnce(new Error('no response'));
    expect(await scan(filterCode)).toBe('unreachable');
    expect(await scan(filterCode)).toEqual({ isFound: true, filterInfo });
  });
});

describe('if the purifier is removed during a scan,', () => {
  const removePurifier = () => home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'purifier' }));

  it('the filter isn’t bound', async () => {
    checkCode.mockImplementationOnce(async () => {
      removePurifier();
      return { success: true };
    });
    expect(await scan(filterCode)).toBeUndefined();
    expect(bindFilter).not.toHaveBeenCalled();
  });

  it('the purifier isn’t added again', async () => {
    bindFilter.mockImplementationOnce(async () => {
      removePurifier();
      return filterInfo;
    });
    expect(await scan(filterCode)).toBeUndefined();
    expect(home.store.getState().devices).toEqual({});
  });
});
