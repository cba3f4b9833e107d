import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import svgpath from 'svgpath';
import { toPathData } from '../../src/icons/drawing/paths.ts';
import type { LineDrawing } from './drawings.ts';

const GRID_OFFSET = 4;
/** Drawings are enlarged by this factor, because Skia's curves can differ from the original arcs by a quarter unit. */
const SCALE = 4;

const require = createRequire(import.meta.url);
const PathKit = await require('pathkit-wasm/bin/pathkit.js')({
  wasmBinary: readFileSync(require.resolve('pathkit-wasm/bin/pathkit.wasm')),
});

/** Returns one filled shape that looks the same with both fill rules of SVG. */
export function outlineOf({ lines = [], fills = [], symbol = [] }: LineDrawing): string {
  const whole = PathKit.NewPath();
  const enlarged = (d: string, offset = 0) =>
    PathKit.FromSVGString(d).transform(SCALE, 0, offset * SCALE, 0, SCALE, offset * SCALE, 0, 0, 1);
  const add = (shape: unknown) => whole.op(shape, PathKit.PathOp.UNION);
  const stroke = {
    width: 2 * SCALE,
    join: PathKit.StrokeJoin.ROUND,
    cap: PathKit.StrokeCap.ROUND,
  };
  for (const d of lines) add(enlarged(d).stroke(stroke));
  for (const node of symbol) add(enlarged(toPathData([node]), GRID_OFFSET).stroke(stroke));
  for (const d of fills) add(enlarged(d));
  const outline = turnHoles(toContours(whole.simplify().toCmds()))
    .map((contour) => `${contour.map(toText).join('')}Z`)
    .join('');
  // Relative coordinates repeat more often than absolute ones, so they compress much better.
  return svgpath(outline).rel().round(2).toString();
}

type Point = [number, number];
interface Segment {
  letter: string;
  /** The control points, followed by the end point. */
  points: Point[];
  /** Missing for segments that aren't arcs. */
  radius?: number;
  isClockwise?: boolean;
}

const LETTERS = new Map<number, string>([
  [PathKit.MOVE_VERB, 'M'],
  [PathKit.LINE_VERB, 'L'],
  [PathKit.QUAD_VERB, 'Q'],
  [PathKit.CONIC_VERB, 'A'],
  [PathKit.CUBIC_VERB, 'C'],
]);

function toContours(commands: number[][]): Segment[][] {
  const contours: Segment[][] = [];
  let from: Point = [0, 0];
  for (const [verb, ...numbers] of commands) {
    const letter = LETTERS.get(verb!);
    if (!letter) continue;
    const points: Point[] = [];
    for (let at = 0; at + 1 < numbers.length; at += 2) {
      points.push([numbers[at]! / SCALE, numbers[at + 1]! / SCALE]);
    }
    if (letter === 'M') contours.push([]);
    contours
      .at(-1)!
      .push(letter === 'A' ? toArc(from, points[0]!, points[1]!, numbers[4]!) : { letter, points });
    from = points.at(-1)!;
  }
  return contours;
}

/** Converts a weighted curve to an arc. In these drawings, all such curves are parts of circles. */
function toArc(from: Point, control: Point, to: Point, weight: number): Segment {
  const chord = Math.hypot(to[0] - from[0], to[1] - from[1]);
  const turn = (control[0] - from[0]) * (to[1] - from[1]) - (control[1] - from[1]) * (to[0] - from[0]);
  return { letter: 'A', points: [to], radius: chord / 2 / Math.sqrt(1 - weight ** 2), isClockwise: turn > 0 };
}

const round = (value: number) => Math.round(value * 100) / 100;

function toText({ letter, points, radius, isClockwise }: Segment): string {
  const arc = radius === undefined ? [] : [round(radius), round(radius), 0, 0, Number(isClockwise)];
  return letter + [...arc, ...points.flat().map(round)].join(' ');
}

const endOf = ({ points }: Segment): Point => points.at(-1)!;

/** Makes each hole run in the opposite direction to the shape around it, so that it stays open with both fill rules. */
function turnHoles(contours: Segment[][]): Segment[][] {
  const polygons = contours.map((contour) => contour.map(endOf));
  return contours.map((contour, index) => {
    const [start] = polygons[index]!;
    const depth = polygons.filter((other, at) => at !== index && contains(other, start!)).length;
    const isClockwise = areaOf(polygons[index]!) > 0;
    return isClockwise === (depth % 2 === 0) ? contour : reverse(contour);
  });
}

function areaOf(polygon: Point[]): number {
  return polygon.reduce((sum, [x, y], index) => {
    const [nextX, nextY] = polygon[(index + 1) % polygon.length]!;
    return sum + x * nextY - nextX * y;
  }, 0);
}

function contains(polygon: Point[], [x, y]: Point): boolean {
  let inside = false;
  polygon.forEach(([x1, y1], index) => {
    const [x2, y2] = polygon[(index + 1) % polygon.length]!;
    if (y1 > y !== y2 > y && x < ((x2 - x1) * (y - y1)) / (y2 - y1) + x1) inside = !inside;
  });
  return inside;
}

function reverse(contour: Segment[]): Segment[] {
  const turned: Segment[] = [{ letter: 'M', points: [endOf(contour.at(-1)!)] }];
  for (let index = contour.length - 1; index > 0; index--) {
    const segment = contour[index]!;
    turned.push({
      ...segment,
      points: [...segment.points.slice(0, -1).reverse(), endOf(contour[index - 1]!)],
      isClockwise: !segment.isClockwise,
    });
  }
  return turned;
}
