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
  ['from a lower layer', { file: 'src/ui/Button.tsx', source: "import { useTheme } from '#/core/theme';" }],
  ['with a relative path', { file: 'src/app/start.tsx', source: "import '../screens/home';" }],
  [
    'in a comment',
    { file: 'phone/http.ts', source: "// like '../src/core'\nimport { request } from 'node:http';" },
  ],
])('an import %s is allowed', (_what, { file, source }) => {
  expect(findLayerViolations(layers, file, source)).toEqual([]);
});

it.each([
  [
    'it is only a type',
    { file: 'src/ui/Button.tsx', source: "import type { Lamp } from '#/screens/lamps/Lamp';" },
  ],
  [
    'it is exported again',
    { file: 'src/ui/rows/Row.tsx', source: "export { Slider } from '../../control/Slider';" },
  ],
  [
    'it happens at runtime',
    { file: 'src/core/routes.ts', source: "const open = () => import('#/app/start');" },
  ],
])('an import from a higher layer is refused if %s', (_what, { file, source }) => {
  expect(findLayerViolations(layers, file, source)).toEqual([expect.stringContaining('higher layer')]);
});

it('an import of the app’s code outside the app is refused', () => {
  const source = "import { request } from '../src/core/requests/request.ts';";

  expect(findLayerViolations(layers, 'phone/http.ts', source)).toEqual([
    expect.stringContaining('without code from src'),
  ]);
});

it('an import in a folder that is missing from the table is refused, with the names of both files', () => {
  const source = "import { Button } from '../ui/Button';";

  expect(findLayerViolations(layers, 'src/attic/Box.tsx', source)).toEqual([
    expect.stringMatching(/^src\/attic\/Box.tsx imports src\/ui\/Button: .*missing from the README/),
  ]);
});
