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
    'of a type from a higher layer',
    {
      file: 'src/ui/Button.tsx',
      source: "import type { Lamp } from '#/screens/lamps/Lamp';",
      reason: 'higher layer',
    },
  ],
  [
    'that is exported again',
    {
      file: 'src/ui/rows/Row.tsx',
      source: "export { Slider } from '../../control/Slider';",
      reason: 'higher layer',
    },
  ],
  [
    'at runtime',
    {
      file: 'src/core/routes.ts',
      source: "const open = () => import('#/app/start');",
      reason: 'higher layer',
    },
  ],
  [
    'of the app’s code outside the app',
    {
      file: 'phone/http.ts',
      source: "import { request } from '../src/core/requests/request.ts';",
      reason: 'without code from src',
    },
  ],
  [
    'in a folder that is missing from the table',
    {
      file: 'src/attic/Box.tsx',
      source: "import { Button } from '#/ui/Button';",
      reason: 'missing from the README',
    },
  ],
])('an import %s is refused', (_what, { file, source, reason }) => {
  expect(findLayerViolations(layers, file, source)).toEqual([expect.stringContaining(reason)]);
});

it('the message about a refused import names both files', () => {
  const source = "import { Slider } from '../../control/Slider';";

  expect(findLayerViolations(layers, 'src/ui/rows/Row.tsx', source)).toEqual([
    expect.stringContaining('src/ui/rows/Row.tsx imports src/control/Slider: '),
  ]);
});
