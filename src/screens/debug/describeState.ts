import type { DeviceState } from '#/communication/messages/deviceState';
import {
  SuctionPowerLevels,
  VacuumCleanerDirectionInfo,
  VacuumCleanerWorkingModes,
  VacuumCleanerWorkingStatus,
} from '#/devices/vacuum';

const nameIn = (names: Readonly<Record<number, string | undefined>>) => (value: unknown) =>
  names[Number(value)] ?? '';

/** Functions that make some values of a device's state readable, by key. Other values are shown as JSON. */
const descriptions = new Map<string, (value: unknown) => string>([
  ['workingmode', nameIn(VacuumCleanerWorkingModes)],
  ['suction', nameIn(SuctionPowerLevels)],
  ['workingstatus', nameIn(VacuumCleanerWorkingStatus)],
  ['direction', nameIn(VacuumCleanerDirectionInfo)],
  ['cleaningrec', (value) => `${JSON.stringify(value)?.slice(0, 10)}...`],
]);

export const describeState = (state: DeviceState): [key: string, value: string][] =>
  Object.entries(state)
    .filter(([key]) => key !== 'lastActivityTime')
    .map(([key, value]) => [key, (descriptions.get(key) ?? JSON.stringify)(value) ?? '']);
