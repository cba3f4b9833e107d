import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { localConfigs } from '../src/devices/products/productConfigs/localConfigs.ts';

/**
 * Writes the product configurations that the simulated cloud serves: the same records that the
 * app carries for when there is no cloud.
 */
const path = '../simulated-home/cloud/devices/productConfigs.generated.json';
const rows = Object.values(localConfigs).map((config) => JSON.stringify(config));
writeFileSync(fileURLToPath(new URL(path, import.meta.url)), `[\n${rows.join(',\n')}\n]\n`);
