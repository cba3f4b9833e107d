import { beforeEach, expect, test, vi } from 'vitest';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceActions, getDevices } from '#/devices/devicesSlice';
import { openTestControls } from '../testing/openTestControls';
import { useFilterScan } from './useFilterScan';

const cloud = vi.hoisted(() => ({
  checkFilterCode: vi.fn(async (): Promise<object | undefined> => ({ success: true })),
  createRelationWithFilterCodeAndLocalDeviceId: vi.fn(async (): Promise<object | undefined> => undefined),
}));
vi.mock('#/communication/cloud/socket/socket');
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => cloud }));

const filter = { type: 'qr', value: 'https://tovra.example/c/F10002-7K2M/c/other' };
const filterInfo = { modelNo: 'F10002' };
const { checkFilterCode: check, createRelationWithFilterCodeAndLocalDeviceId: bind } = cloud;

let camera: ReturnType<typeof useFilterScan>;
function Camera() {
  camera = useFilterScan('purifier');
  return null;
}
async function open() {
  const home = openTestControls();
  home.addDevice('purifier', {});
  home.show(<Camera />);
  await expect.poll(() => camera).toBeDefined();
  return () => home.store.getState().devices.purifier?.filterInfo;
}
const removePurifier = () => dispatch(deviceActions.removeDevice({ localDeviceId: 'purifier' }));
beforeEach(() => {
  vi.clearAllMocks();
});

test('binds one filter at a time, and ignores all codes until that has finished', async () => {
  const getFilter = await open();
  let answer = (_: object) => {};
  bind.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const scan = camera.scan([filter]);
  expect(await camera.scan([filter])).toBeUndefined();
  await expect.poll(() => bind.mock.calls).toEqual([['F10002-7K2M', 'purifier']]);
  expect(await camera.scan([filter])).toBeUndefined();
  answer(filterInfo);
  expect(await scan).toEqual({ isFound: true, filterInfo });
  expect(getFilter()).toEqual(filterInfo);
  expect(check.mock.calls).toEqual([['F10002-7K2M']]);
});

test.each<[string, object, () => void]>([
  ['of another type', { ...filter, type: 'ean13' }, () => {}],
  ['of another manufacturer', { ...filter, value: 'https://other.example/c/F10002' }, () => {}],
  ['that the cloud doesn’t know', filter, () => check.mockResolvedValueOnce(undefined)],
  ['that the cloud didn’t bind', filter, () => {}],
])('finds no filter for a code %s, and goes on scanning', async (_, code, prepare) => {
  const getFilter = await open();
  prepare();
  expect(await camera.scan([code as typeof filter])).toEqual({ isFound: false });
  expect(getFilter()).toBeUndefined();
  bind.mockResolvedValueOnce(filterInfo);
  expect(await camera.scan([filter])).toMatchObject({ isFound: true });
});

test('doesn’t call a code invalid while the cloud is down, and goes on scanning', async () => {
  await open();
  for (const request of [check, bind]) {
    request.mockRejectedValueOnce(new Error('no answer'));
    expect(await camera.scan([filter])).toBe('unreachable');
  }
  bind.mockResolvedValueOnce(filterInfo);
  expect(await camera.scan([filter])).toMatchObject({ isFound: true });
});

test('a purifier that is removed during a scan uses up no filter, and isn’t added again', async () => {
  await open();
  check.mockImplementationOnce(async () => {
    removePurifier();
    return { success: true };
  });
  expect(await camera.scan([filter])).toBeUndefined();
  expect(bind).not.toHaveBeenCalled();

  await open();
  bind.mockImplementationOnce(async () => {
    removePurifier();
    return filterInfo;
  });
  expect(await camera.scan([filter])).toBeUndefined();
  expect(getDevices(getState())).toEqual({});
});
