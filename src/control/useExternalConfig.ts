import type { ExternalConfig } from '#/devices/externalConfig';
import { EXTERNAL_TRAIT_ID } from '#/devices/products/traitIds';
import { useDeviceState } from './useDeviceState';

/** Returns a device's music settings and their setter. The settings are undefined until the device reports them. */
export const useExternalConfig = (localDeviceId: string | undefined) =>
  useDeviceState<ExternalConfig | undefined>(localDeviceId, EXTERNAL_TRAIT_ID, undefined);
