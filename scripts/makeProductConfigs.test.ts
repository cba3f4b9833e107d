import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { localConfigs } from '../src/devices/products/productConfigs/localConfigs.ts';

test('the simulated cloud serves the configurations that the app knows', () => {
  const file = new URL('../simulated-home/cloud/devices/productConfigs.generated.json', import.meta.url);
  expect(JSON.parse(readFileSync(file, 'utf8')), 'npm run content writes them anew').toEqual(
    Object.values(localConfigs),
  );
});
