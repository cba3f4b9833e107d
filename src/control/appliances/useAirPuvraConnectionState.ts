import { useShallow } from 'zustand/react/shallow';
import { getDeviceStateById, useDeviceStateStore } from '#/communication/connections/deviceStateStore';

/** What a purifier measures, as it reports it. */
export interface AirPuvraReadings {
  /** From 0, the cleanest, to 3. */
  airQuality?: number;
  /** Particles in µg/m³. */
  airQualityNumber?: number;
  airVolume?: number;
  /** True in any form while the filter is taken out. */
  filterRemovalStatus?: unknown;
}

export const useAirPuvraConnectionState = (localDeviceId: string | undefined): AirPuvraReadings =>
  useDeviceStateStore(
    useShallow((store) => {
      const { aqi, aqi_num, air_volume, fremoval_status } = getDeviceStateById(localDeviceId)(store) ?? {};
      return {
        airQuality: aqi as number | undefined,
        airQualityNumber: aqi_num as number | undefined,
        airVolume: air_volume as number | undefined,
        filterRemovalStatus: fremoval_status,
      };
    }),
  );
