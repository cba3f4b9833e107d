/**
 * Converts the line drawings of the scene and lamp icons into single filled shapes, so that their colour can change
 * while they are shown. Run it with `npx tsx scripts/makeIconOutlines.ts`.
 */
import { writeFileSync } from 'node:fs';
import { type LineDrawing, lamps, scenes } from './outlines/drawings.ts';
import { outlineOf } from './outlines/outlineOf.ts';

const tableOf = (drawings: Record<string, LineDrawing>, prefix = '') =>
  Object.entries(drawings)
    .map(([key, drawing]) => `  ['${prefix}${key}', '${outlineOf(drawing)}'],\n`)
    .join('');

writeFileSync(
  new URL('../src/icons/outlines.generated.ts', import.meta.url),
  `/** Made by scripts/makeIconOutlines.ts: each icon is one filled shape on a grid of 32. */
export const scenePaths: ReadonlyMap<string, string> = new Map([
${tableOf(scenes, 'scene_')}]);

export const lampPaths: ReadonlyMap<string, string> = new Map([
${tableOf(lamps)}]);
`,
);
