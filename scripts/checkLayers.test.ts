import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { findLayerViolations, readLayers } from './checkLayers.ts';

const layers = readLayers(readFileSync('README.md', 'utf8'));

it.each([
  ['from a lower layer', 'src/ui/Button.tsx', "import { useTheme } from '#/core/theme';"],
  ['from a lower layer, with a relative path', 'src/app/start.tsx', "import '../screens/home';"],
  ['in a comment', 'phone/http.ts', "// like '../src/core'\nimport { request } from 'node:http';"],
])('an import %s is allowed', (_what, file, source) => {
  expect(findLayerViolations(layers, file, source)).toEqual([]);
});

it.each([
  ['of a type from a higher layer', 'src/ui/Button.tsx', "import type { Lamp } from '#/screens/lamps/Lamp';"],
  ['that is exported again', 'src/ui/rows/Row.tsx', "export { Slider } from '../../control/Slider';"],
  ['at runtime', 'src/core/routes.ts', "const open = () => import('#/app/start');"],
  ['of app code in the phone', 'phone/http.ts', "import { request } from '../src/core/requests/request.ts';"],
  ['in a folder without a layer', 'src/attic/Box.tsx', "import { Button } from '#/ui/Button';"],
])('an import %s is refused', (_what, file, source) => {
  expect(findLayerViolations(layers, file, source)).toHaveLength(1);
});
