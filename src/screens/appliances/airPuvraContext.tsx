/*
 * Hands an air purifier, or a group of them, to the components of an open screen through two React
 * contexts, so that no props are needed. Each provider derives a value from its `entity` and
 * memoizes it, and a hook reads it back. Outside a provider, the hooks return the defaults instead
 * of throwing.
 */
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { getAirQuality } from '#/control/appliances/airQualityLevels';
import { ProductIds } from '#/core/productIds';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';

type AirPuvra = Pick<DeviceRecord, 'routineInfoList' | 'openSlotCount'> & {
  localDeviceId: string;
  deviceName: string;
  productId: string;
};

/**
 * `openSlotCount` is left out and reads as undefined without a provider.
 */
const AirPuvraContext = createContext<AirPuvra>({
  localDeviceId: '',
  deviceName: '',
  productId: ProductIds.AIR_PUVRA,
  routineInfoList: [],
});

/** Returns the air purifier whose screen is open. */
export const useAirPuvra = (): AirPuvra => useContext(AirPuvraContext);

export function AirPuvraProvider({ entity, children }: { entity: DeviceRecord; children: ReactNode }) {
  const { localDeviceId, name = '', productId = '', routineInfoList, openSlotCount } = entity;
  // The five fields are the dependencies, not `entity`: a new record that differs only in other
  // fields, such as its state, keeps the same object and doesn't re-render the consumers.
  const value = useMemo(
    () => ({ localDeviceId, deviceName: name, productId, routineInfoList, openSlotCount }),
    [localDeviceId, name, productId, routineInfoList, openSlotCount],
  );
  return <AirPuvraContext value={value}>{children}</AirPuvraContext>;
}

interface AirPuvraGroup {
  productId: string;
  entity: Partial<DeviceGroup>;
  /** Returns the air quality level for the group's mean concentration. */
  getAirQuality?(mean: number | undefined): number;
}

const AirPuvraGroupContext = createContext<AirPuvraGroup>({ productId: '', entity: {} });

/** Returns the group of air purifiers whose screen is open. */
export const useAirPuvraGroup = (): AirPuvraGroup => useContext(AirPuvraGroupContext);

export function AirPUvraGroupProvider({ entity, children }: { entity: DeviceGroup; children: ReactNode }) {
  // The first device stands for the whole group. An empty group gets the product id ''.
  const value = useMemo(
    () => ({ productId: entity.devices[0]?.productId ?? '', entity, getAirQuality }),
    [entity],
  );
  return <AirPuvraGroupContext value={value}>{children}</AirPuvraGroupContext>;
}
