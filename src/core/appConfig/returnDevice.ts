import { getDeviceMapping } from '../appSlice';
import { getState } from '../store/storeAccess';
import type { DeviceMappingEntry } from './AppConfig';
import { devicesMapping } from './devicesMapping';

const unknownDevice: DeviceMappingEntry = {
  productId: 'default',
  discoveryName: { en: 'Default Device', de: 'Default Gerät' },
  deviceName: 'Default Device',
  manufacturer: 'Default Manufacturer',
  label: 'Default Device',
  uri: 'bulb_e27_color',
};

/** Returns the catalogue entry of a product, or a neutral entry if there is none. */
export function returnDevice(productId: string | undefined): DeviceMappingEntry {
  const catalogue = getDeviceMapping(getState()) ?? devicesMapping;
  return catalogue.find((entry) => entry.productId === productId) ?? unknownDevice;
}
