import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

/**
 * Holds every import to the floors of the house, which stand in the README's table and nowhere else:
 * also relative ones, those of types, and those of screens that load later.
 */

export type Floors = ReadonlyMap<string, number>;

/** The rooms of the README's table with their floors, such as `src/ui` with 2. */
export function readFloors(readme: string): Floors {
  const rows = [...readme.matchAll(/^\| (\d+) +\|([^|]*)\|/gm)];
  return new Map(
    rows.flatMap(([, floor, rooms]) =>
      [...rooms!.matchAll(/`(src\/\w+)`/g)].map(([, room]) => [room!, Number(floor)] as const),
    ),
  );
}

const roomOf = (path: string): string => path.split('/').slice(0, 2).join('/');

/** What a file imports, as paths from the project's root; packages are left out. */
function importsOf(path: string, source: string): string[] {
  const code = source.replace(/\/\*.*?\*\//gs, '').replace(/^\s*\/\/.*$/gm, '');
  return [...code.matchAll(/\b(?:from|import)\s*\(?\s*(['"])([^'"\n]+)\1/g)].flatMap(([, , target]) => {
    if (target!.startsWith('#/')) return target!.replace('#', 'src');
    return target!.startsWith('.') ? join(dirname(path), target!) : [];
  });
}

/** Why a file must not import another one, if it must not. */
function findFault(floors: Floors, path: string, target: string): string | undefined {
  if (!target.startsWith('src/')) return undefined;
  if (!path.startsWith('src/'))
    return 'the phone and the simulated home speak the protocols from their own code';
  const [own, other] = [floors.get(roomOf(path)), floors.get(roomOf(target))];
  if (own === undefined || other === undefined) return "a room is missing in the README's table of floors";
  return other > own ? 'that room lies on a floor above: hand the function in from there instead' : undefined;
}

export const findFloorFaults = (floors: Floors, path: string, source: string): string[] =>
  importsOf(path, source).flatMap((target) => {
    const fault = findFault(floors, path, target);
    return fault ? `${path} imports ${target}: ${fault}` : [];
  });

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const floors = readFloors(readFileSync('README.md', 'utf8'));
  const sources = ['src', 'phone', 'simulated-home'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) => join(folder, name)),
  );
  const faults = sources
    .filter((path) => /\.tsx?$/.test(path))
    .flatMap((path) => findFloorFaults(floors, path, readFileSync(path, 'utf8')));
  for (const fault of faults) console.error(fault);
  process.exitCode = faults.length === 0 ? 0 : 1;
}
