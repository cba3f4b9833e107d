import { beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { drawHook } from '../testing/drawHook';
import { openTestControls } from '../testing/openTestControls';
import { useFilterScan } from './useFilterScan';

const cloud = vi.hoisted(() => ({
  checkFilterCode: vi.fn<(key: string) => Promise<object | undefined>>(),
  createRelationWithFilterCodeAndLocalDeviceId:
    vi.fn<(key: string, localDeviceId: string) => Promise<object | undefined>>(),
}));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => cloud }));
const { checkFilterCode, createRelationWithFilterCodeAndLocalDeviceId: bindFilter } = cloud;

const filterCode = { type: 'qr', value: 'https://tovra.example/c/F10002-7K2M/c/other' } as const;
const filterInfo = { modelNo: 'F10002' };

let home: ReturnType<typeof openTestControls>;
let camera: ReturnType<typeof drawHook<ReturnType<typeof useFilterScan>>>;
beforeEach(() => {
  checkFilterCode.mockReset().mockResolvedValue({ success: true });
  bindFilter.mockReset().mockResolvedValue(filterInfo);
  home = openTestControls();
  home.addDevice('purifier', {});
  camera = drawHook(home, () => useFilterScan('purifier'));
});

const getStoredFilter = () => home.store.getState().devices.purifier?.filterInfo;

it('binds a filter to its purifier, and ignores all codes until that is done', async () => {
  let finishBinding = (_filter: object) => {};
  bindFilter.mockReturnValueOnce(
    new Promise((resolve) => {
      finishBinding = resolve;
    }),
  );

  const scan = camera.result.scan([filterCode]);
  expect(await camera.result.scan([filterCode])).toBeUndefined();
  await expect.poll(() => bindFilter.mock.calls).toEqual([['F10002-7K2M', 'purifier']]);
  expect(await camera.result.scan([filterCode])).toBeUndefined();

  finishBinding(filterInfo);
  expect(await scan).toEqual({ isFound: true, filterInfo });
  expect(getStoredFilter()).toEqual(filterInfo);
  expect(checkFilterCode.mock.calls).toEqual([['F10002-7K2M']]);
});

describe('finds no filter, and goes on scanning,', () => {
  it.each([
    ['if the code is of another type', { ...filterCode, type: 'ean13' } as const],
    ['if the code is another maker’s', { ...filterCode, value: 'https://other.example/c/F10002' }],
  ])('%s', async (_, otherCode) => {
    expect(await camera.result.scan([otherCode])).toEqual({ isFound: false });
    expect(getStoredFilter()).toBeUndefined();
    expect(await camera.result.scan([filterCode])).toMatchObject({ isFound: true });
  });

  it.each([
    ['if the cloud doesn’t know the code', checkFilterCode],
    ['if the cloud doesn’t bind the filter', bindFilter],
  ])('%s', async (_, request) => {
    request.mockResolvedValueOnce(undefined);
    expect(await camera.result.scan([filterCode])).toEqual({ isFound: false });
    expect(getStoredFilter()).toBeUndefined();
    expect(await camera.result.scan([filterCode])).toMatchObject({ isFound: true });
  });
});

it.each([
  ['checks the code', checkFilterCode],
  ['binds the filter', bindFilter],
])(
  'doesn’t call a code invalid if the cloud is down when it %s, and goes on scanning',
  async (_, request) => {
    request.mockRejectedValueOnce(new Error('no response'));
    expect(await camera.result.scan([filterCode])).toBe('unreachable');
    expect(await camera.result.scan([filterCode])).toMatchObject({ isFound: true });
  },
);

describe('a purifier that is removed during a scan', () => {
  const removePurifier = () => home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'purifier' }));

  it('uses up no filter', async () => {
    checkFilterCode.mockImplementationOnce(async () => {
      removePurifier();
      return { success: true };
    });
    expect(await camera.result.scan([filterCode])).toBeUndefined();
    expect(bindFilter).not.toHaveBeenCalled();
  });

  it('isn’t added again', async () => {
    bindFilter.mockImplementationOnce(async () => {
      removePurifier();
      return filterInfo;
    });
    expect(await camera.result.scan([filterCode])).toBeUndefined();
    expect(home.store.getState().devices).toEqual({});
  });
});
