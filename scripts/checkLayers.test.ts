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
  ['an import from a lower layer', 'src/ui/Button.tsx', "import { useTheme } from '#/core/theme';"],
  ['a relative path to a lower layer', 'src/app/start.tsx', "import '../screens/home';"],
  ['a package in the phone', 'phone/http.ts', "import { request } from 'node:http';"],
  ['an import in a line comment', 'phone/http.ts', "// like import '../src/core'"],
  ['an import in a block comment', 'phone/http.ts', "/* like import '../src/core' */"],
])('%s is allowed', (_what, file, source) => {
  expect(findLayerViolations(layers, file, source)).toEqual([]);
});

it.each([
  ['a type', 'src/ui/Button.tsx', "import type { Lamp } from '#/screens/Lamp';"],
  ['an export', 'src/ui/rows/Row.tsx', "export { Slider } from '../../control/Slider';"],
  ['a dynamic import', 'src/core/routes.ts', "const open = () => import('#/app/start');"],
])('%s from a higher layer is refused', (_what, file, source) => {
  expect(findLayerViolations(layers, file, source)).toEqual([expect.stringContaining('higher layer')]);
});

it('code of the app is refused in the phone', () => {
  expect(findLayerViolations(layers, 'phone/http.ts', "import '../src/core/time.ts';")).toEqual([
    expect.stringContaining('without code from src'),
  ]);
});

it('an import is refused in a folder that the README doesn’t list', () => {
  expect(findLayerViolations(layers, 'src/new/Box.tsx', "import '../ui';")).toEqual([
    expect.stringMatching(/^src\/new\/Box.tsx imports src\/ui: .*README/),
  ]);
});
