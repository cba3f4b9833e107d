import { readdirSync, readFileSync } from 'node:fs';
import { posix, sep } from 'node:path';
import { fileURLToPath } from 'node:url';

const { dirname, join } = posix;

/*
 * Checks all imports against the app's layers, including relative, dynamic and type imports. The layers are only
 * defined in the README's table.
 */

export type Layers = ReadonlyMap<string, number>;

/** Reads the layer of each folder from the README's table, such as 2 for `src/ui`. */
export function readLayers(readme: string): Layers {
  const rows = [...readme.matchAll(/^\| (\d+) +\|([^|]*)\|/gm)];
  return new Map(
    rows.flatMap(([, layer, folders]) =>
      [...folders!.matchAll(/`(src\/\w+)`/g)].map(([, folder]) => [folder!, Number(layer)] as const),
    ),
  );
}

const folderOf = (path: string): string => path.split('/').slice(0, 2).join('/');

/** Returns the paths of all imported files, relative to the project's root. Packages are left out. */
function importsOf(path: string, source: string): string[] {
  const code = source.replace(/\/\*.*?\*\//gs, '').replace(/^\s*\/\/.*$/gm, '');
  return [...code.matchAll(/\b(?:from|import)\s*\(?\s*(['"])([^'"\n]+)\1/g)].flatMap(([, , target]) => {
    if (target!.startsWith('#/')) return target!.replace('#', 'src');
    return target!.startsWith('.') ? join(dirname(path), target!) : [];
  });
}

function findViolation(layers: Layers, path: string, target: string): string | undefined {
  if (!target.startsWith('src/')) return undefined;
  if (!path.startsWith('src/'))
    return 'the phone and the simulated home must implement the protocols without code from src';
  const [own, other] = [layers.get(folderOf(path)), layers.get(folderOf(target))];
  if (own === undefined || other === undefined)
    return "one of these folders is missing from the README's table of layers";
  return other > own
    ? 'that folder is in a higher layer. Pass the function in from there instead.'
    : undefined;
}

export const findLayerViolations = (layers: Layers, path: string, source: string): string[] =>
  importsOf(path, source).flatMap((target) => {
    const violation = findViolation(layers, path, target);
    return violation ? `${path} imports ${target}: ${violation}` : [];
  });

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const layers = readLayers(readFileSync('README.md', 'utf8'));
  const sources = ['src', 'phone', 'simulated-home'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) =>
      join(folder, ...name.split(sep)),
    ),
  );
  const violations = sources
    .filter((path) => /\.tsx?$/.test(path))
    .flatMap((path) => findLayerViolations(layers, path, readFileSync(path, 'utf8')));
  for (const violation of violations) console.error(violation);
  process.exitCode = violations.length === 0 ? 0 : 1;
}
