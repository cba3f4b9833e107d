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

/** The catalogue entry of a product; one that is missing there gets a neutral entry. */
export function returnDevice(productId: string | undefined): DeviceMappingEntry {
  const catalogue = getDeviceMapping(getState()) ?? devicesMapping;
  return catalogue.find((entry) => entry.productId === productId) ?? unknownDevice;
}
