import { useRef, useState } from 'react';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceActions, type FilterInfo, getDeviceById } from '#/devices/devicesSlice';
import type { ScannedCode } from '#/platform/camera';

/** Returns the part of a filter's code that identifies the filter in the cloud, or undefined for other codes. */
export function getFilterKey({ type, value }: ScannedCode): string | undefined {
  if (type !== 'qr' || !value.includes('tovra')) return undefined;
  return value.split('/c/')[1];
}

export type FilterScan = { isFound: true; filterInfo: FilterInfo } | { isFound: false };

/**
 * Returns `scan`, which binds the filter with the scanned code to an air purifier. `scan` resolves to undefined if
 * another code is still being checked, or if the purifier has been removed in the meantime.
 */
export function useFilterScan(localDeviceId: string) {
  const { checkFilterCode, createRelationWithFilterCodeAndLocalDeviceId } = useApi();
  const [isBusy, setIsBusy] = useState(false);
  const busy = useRef(false);

  async function bind(code: ScannedCode | undefined): Promise<FilterScan | undefined> {
    const find = () => getDeviceById(localDeviceId)(getState());
    const isKnown = find() !== undefined;
    const isGone = () => isKnown && !find();
    const key = code && getFilterKey(code);
    if (key === undefined || !(await checkFilterCode(key))?.success) return { isFound: false };
    if (isGone()) return undefined;
    const filterInfo = await createRelationWithFilterCodeAndLocalDeviceId(key, localDeviceId);
    if (isGone()) return undefined;
    if (!filterInfo) return { isFound: false };
    dispatch(deviceActions.updateDevice({ localDeviceId, filterInfo }));
    return { isFound: true, filterInfo };
  }

  /** Resolves to "unreachable" if the cloud doesn't respond. The code may still be valid. */
  async function scan([code]: readonly ScannedCode[]): Promise<FilterScan | 'unreachable' | undefined> {
    if (busy.current) return undefined;
    busy.current = true;
    setIsBusy(true);
    try {
      return await bind(code);
    } catch {
      return 'unreachable';
    } finally {
      busy.current = false;
      setIsBusy(false);
    }
  }
  return { isBusy, scan };
}
