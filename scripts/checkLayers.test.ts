import { expect, it } from 'vitest';
import { findLayerViolations, readLayers } from './checkLayers.ts';

/** A table like the one in the README. A folder may only import from its own layer and those below. */
const layers = readLayers(
  [
    '| 7 | `src/app`                   |',
    '| 6 | `src/screens`               |',
    '| 4 | `src/control`               |',
    '| 2 | `src/ui`                    |',
    '| 0 | `src/core`, `src/platform`  |',
  ].join('\n'),
);

it.each([
  ['src/ui/Button.tsx', "import { useTheme } from '#/core/theme';"],
  ['src/app/start.tsx', "import '../screens/home';"],
  ['phone/http.ts', "import { request } from 'node:http';"],
  ['phone/http.ts', "// like import '../src/core'"],
  ['phone/http.ts', "/* like import '../src/core' */"],
])('%s may contain: %s', (file, source) => {
  expect(findLayerViolations(layers, file, source)).toEqual([]);
});

it.each([
  ["import type { Lamp } from '#/screens/Lamp';", { file: 'src/ui/Button.tsx', reason: /higher layer/ }],
  ["export { Slider } from '../../control/Slider';", { file: 'src/ui/rows/Row.tsx', reason: /higher layer/ }],
  ["const open = () => import('#/app/start');", { file: 'src/core/routes.ts', reason: /higher layer/ }],
  ["import '../src/core/time.ts';", { file: 'phone/http.ts', reason: /without code from src/ }],
  ["import '../ui';", { file: 'src/new/Box.tsx', reason: /^src\/new\/Box.tsx imports src\/ui: .*README/ }],
])('a wrong import is refused, and the message says why: %s', (source, { file, reason }) => {
  expect(findLayerViolations(layers, file, source)).toEqual([expect.stringMatching(reason)]);
});
