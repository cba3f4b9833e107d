import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

/**
 * Holds every import to the layers of the app, which stand in the README's table and nowhere else:
 * also relative ones, those of types, and those of screens that load later.
 */

export type Layers = ReadonlyMap<string, number>;

/** The folders of the README's table with their layers, such as `src/ui` with 2. */
export function readLayers(readme: string): Layers {
  const rows = [...readme.matchAll(/^\| (\d+) +\|([^|]*)\|/gm)];
  return new Map(
    rows.flatMap(([, layer, folders]) =>
      [...folders!.matchAll(/`(src\/\w+)`/g)].map(([, folder]) => [folder!, Number(layer)] as const),
    ),
  );
}

const folderOf = (path: string): string => path.split('/').slice(0, 2).join('/');

/** What a file imports, as paths from the project's root; packages are left out. */
function importsOf(path: string, source: string): string[] {
  const code = source.replace(/\/\*.*?\*\//gs, '').replace(/^\s*\/\/.*$/gm, '');
  return [...code.matchAll(/\b(?:from|import)\s*\(?\s*(['"])([^'"\n]+)\1/g)].flatMap(([, , target]) => {
    if (target!.startsWith('#/')) return target!.replace('#', 'src');
    return target!.startsWith('.') ? join(dirname(path), target!) : [];
  });
}

/** Why a file must not import another one, if it must not. */
function findFault(layers: Layers, path: string, target: string): string | undefined {
  if (!target.startsWith('src/')) return undefined;
  if (!path.startsWith('src/'))
    return 'the phone and the simulated home speak the protocols from their own code';
  const [own, other] = [layers.get(folderOf(path)), layers.get(folderOf(target))];
  if (own === undefined || other === undefined) return "a folder is missing in the README's table of layers";
  return other > own
    ? 'that folder lies in a layer above: hand the function in from there instead'
    : undefined;
}

export const findLayerFaults = (layers: Layers, path: string, source: string): string[] =>
  importsOf(path, source).flatMap((target) => {
    const fault = findFault(layers, path, target);
    return fault ? `${path} imports ${target}: ${fault}` : [];
  });

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const layers = readLayers(readFileSync('README.md', 'utf8'));
  const sources = ['src', 'phone', 'simulated-home'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) => join(folder, name)),
  );
  const faults = sources
    .filter((path) => /\.tsx?$/.test(path))
    .flatMap((path) => findLayerFaults(layers, path, readFileSync(path, 'utf8')));
  for (const fault of faults) console.error(fault);
  process.exitCode = faults.length === 0 ? 0 : 1;
}
