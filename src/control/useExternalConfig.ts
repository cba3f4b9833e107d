import type { ExternalConfig } from '#/devices/externalConfig';
import { EXTERNAL_TRAIT_ID } from '#/devices/products/traitIds';
import { useDeviceState } from './useDeviceState';

/** Returns how a device follows music (undefined until it has reported that), and the function that changes this. */
export const useExternalConfig = (localDeviceId: string | undefined) =>
  useDeviceState<ExternalConfig | undefined>(localDeviceId, EXTERNAL_TRAIT_ID, undefined);
