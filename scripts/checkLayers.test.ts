import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { findLayerViolations, readLayers } from './checkLayers.ts';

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
])('%s with «%s» breaks the rules: %s', (path, source, isViolation) => {
  expect(findLayerViolations(layers, path, source)).toHaveLength(isViolation ? 1 : 0);
});
