import { useRef, useState } from 'react';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceActions, type FilterInfo, getDeviceById } from '#/devices/devicesSlice';
import type { ScannedCode } from '#/platform/camera';

/** The part of a filter's code that the cloud knows it by; nothing for any other code. */
export function getFilterKey({ type, value }: ScannedCode): string | undefined {
  if (type !== 'qr' || !value.includes('tovra')) return undefined;
  return value.split('/c/')[1];
}

export type FilterScan = { isFound: true; filterInfo: FilterInfo } | { isFound: false };

/**
 * Binds the filter whose code was scanned to an air purifier. One code is checked at a time: what the
 * camera sees meanwhile is dropped and answers nothing. So does a scan whose purifier is removed, and its
 * code stays good for another one.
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

  /** "unreachable" where the cloud can't be asked: nothing is said about the code. */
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
