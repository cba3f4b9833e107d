import { useConnectionState } from '#/communication/connections/connectionReaders';
import type { DeviceState } from '#/communication/messages/deviceState';
import { maintenanceKeys } from '#/devices/vacuum';
import { Filter, MainBrush, Sidebrush } from '#/icons';

export type WearPart = (typeof maintenanceKeys)[number]['key'];

export const wearPartIcons = { filter: Filter, rollingbrush: MainBrush, sidebrush: Sidebrush };

const numberOr = (value: unknown, fallback: number): number =>
  typeof value === 'number' && Number.isFinite(value) ? value : fallback;

/** Returns how many hours a part has been in use, or 0 if that is unknown or the counter was just reset. */
export function getHoursUsed(state: DeviceState | undefined, part: WearPart): number {
  const treshKey = maintenanceKeys.find(({ key }) => key === part)?.treshKey ?? '';
  const used = 100 - numberOr(state?.[part], 100);
  return Math.floor((numberOr(state?.[treshKey], 0) * used) / 6000);
}

export const useHoursUsed = (localDeviceId: string, part: WearPart): number =>
  getHoursUsed(useConnectionState(localDeviceId), part);
