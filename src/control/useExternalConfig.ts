import type { ExternalConfig } from '#/devices/externalConfig';
import { EXTERNAL_TRAIT_ID } from '#/devices/products/traitIds';
import { useDeviceState } from './useDeviceState';

/**
 * Returns how a device follows music, and the function that changes this. Undefined until the device has reported it.
 */
export const useExternalConfig = (localDeviceId: string | undefined) =>
  useDeviceState<ExternalConfig | undefined>(localDeviceId, EXTERNAL_TRAIT_ID, undefined);
