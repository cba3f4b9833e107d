import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { findLayerFaults, readLayers } from './checkLayers.ts';

const layers = readLayers(readFileSync('README.md', 'utf8'));

it.each([
  ['src/ui/Button.tsx', "import { useTheme } from '#/core/theme';", false],
  ['src/ui/Button.tsx', "import type { Lamp } from '#/screens/lamps/Lamp';", true],
  ['src/ui/rows/Row.tsx', "export { Slider } from '../../control/Slider';", true],
  ['src/core/routes.ts', "const open = () => import('#/app/start');", true],
  ['src/app/start.tsx', "import '../screens/home';", false],
  ['phone/http.ts', "import { request } from '../src/core/requests/request.ts';", true],
  ['phone/http.ts', "// like '../src/core'\nimport { request } from 'node:http';", false],
  ['src/attic/Box.tsx', "import { Button } from '#/ui/Button';", true],
])('%s with «%s»: a fault is %s', (path, source, isFault) => {
  expect(findLayerFaults(layers, path, source)).toHaveLength(isFault ? 1 : 0);
});
