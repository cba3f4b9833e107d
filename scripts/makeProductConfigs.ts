import { localConfigs } from '../src/devices/products/productConfigs/localConfigs.ts';
import { writeServed } from './writeServed.ts';

/**
 * Writes the product configurations that the simulated cloud serves: the same records that the
 * app carries for when there is no cloud.
 */
writeServed('devices/productConfigs.json', Object.values(localConfigs));
