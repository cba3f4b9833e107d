import type { ExternalConfig } from '#/devices/externalConfig';
import { EXTERNAL_TRAIT_ID } from '#/devices/products/traitIds';
import { useDeviceState } from './useDeviceState';

/** How a device follows music; nothing until it has told. */
export const useExternalConfig = (localDeviceId: string | undefined) =>
  useDeviceState<ExternalConfig | undefined>(localDeviceId, EXTERNAL_TRAIT_ID, undefined);
