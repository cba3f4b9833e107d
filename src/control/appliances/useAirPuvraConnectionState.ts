/*
 * Picks four raw fields from a device's stored state and hands them to components under readable
 * names, rendering again only when one of the four changes.
 */
import { useShallow } from 'zustand/react/shallow';
import { getDeviceStateById, useDeviceStateStore } from '#/communication/connections/deviceStateStore';

export interface AirPuvraReadings {
  /** From 0 (cleanest) to 3. */
  airQuality?: number;
  /** The concentration of particles in µg/m³. */
  airQualityNumber?: number;
  airVolume?: number;
  /** Truthy while the filter is removed. */
  filterRemovalStatus?: unknown;
}

export const useAirPuvraConnectionState = (localDeviceId: string | undefined): AirPuvraReadings =>
  useDeviceStateStore(
    useShallow((store) => {
      // Without a stored state, the empty object makes all four readings undefined.
      const { aqi, aqi_num, air_volume, fremoval_status } = getDeviceStateById(localDeviceId)(store) ?? {};
      // This object is new on every run, so without `useShallow` each store update would look like
      // a change.
      return {
        airQuality: aqi as number | undefined,
        airQualityNumber: aqi_num as number | undefined,
        airVolume: air_volume as number | undefined,
        filterRemovalStatus: fremoval_status,
      };
    }),
  );
