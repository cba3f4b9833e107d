import { vi } from 'vitest';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import type { FilterInfo } from '#/devices/devicesSlice';
import { deviceActions } from '#/devices/devicesSlice';
import type { ScannedCode } from '#/platform/camera';
import { drawHook } from '../../testing/drawHook';
import { openTestControls } from '../../testing/openTestControls';
import { useFilterScan } from '../useFilterScan';

/** Opens the app's scanner for the filter of a purifier. The cloud accepts every filter until a test changes that. */
export function openFilterScan({ filterInfo }: { filterInfo: FilterInfo }) {
  const home = openTestControls();
  home.addDevice('purifier', {});
  const cloud = {
    /** Returns whether the cloud knows the key of a filter. */
    checkFilter: vi
      .fn<(key: string) => Promise<{ success: boolean } | undefined>>()
      .mockResolvedValue({ success: true }),
    /** Binds a filter to a purifier, and returns what the cloud knows about the filter. */
    bindFilter: vi
      .fn<(key: string, purifier: string) => Promise<FilterInfo | undefined>>()
      .mockResolvedValue(filterInfo),
  };
  // All hooks get the same object, so the scanner calls these functions, too.
  const api = drawHook(home, useApi).result;
  vi.spyOn(api, 'checkFilterCode').mockImplementation(cloud.checkFilter);
  vi.spyOn(api, 'createRelationWithFilterCodeAndLocalDeviceId').mockImplementation(cloud.bindFilter);
  const scanner = drawHook(home, () => useFilterScan('purifier'));

  return {
    cloud,
    /** Scans a code, and returns what the app found out about it. */
    scan: (code: ScannedCode) => scanner.result.scan([code]),
    removePurifier: () => void home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'purifier' })),
    /** Returns the purifier's record, or undefined after its removal. */
    purifier: () => home.store.getState().devices.purifier,
    close: () => void vi.restoreAllMocks(),
  };
}
