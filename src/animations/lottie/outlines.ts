/*
 * Reads SVG path data into corner lists and remembers each result under its exact path string.
 * `readPath` does the work on a first request: it reduces the commands to a few absolute ones,
 * turns each segment into a cubic curve with `toCurve` and lets `closeOutline` finish closed
 * shapes. Callers with the same string get the same arrays, so nobody may change them.
 */
import svgpath from 'svgpath';
import type { Point } from './tracks';

export interface Outline {
  v: Point[];
  i: Point[];
  o: Point[];
  c: boolean;
}

/**
 * Entries are never removed, so it grows with each different string.
 */
const cache = new Map<string, Outline[]>();

/** Converts path data to Lottie's format: corners with an incoming and an outgoing handle. Results are cached. */
export function outlinesOf(d: string): readonly Outline[] {
  const outlines = cache.get(d) ?? readPath(d);
  cache.set(d, outlines);
  return outlines;
}

function readPath(d: string): Outline[] {
  const outlines: Outline[] = [];
  svgpath(d)
    .abs()
    .unshort()
    .unarc()
    .iterate((segment, _index, x, y) => {
      const [command, ...numbers] = segment as [string, ...number[]];
      const outline = outlines.at(-1)!;
      if (command === 'M') {
        outlines.push({ v: [[numbers[0]!, numbers[1]!]], i: [[0, 0]], o: [[0, 0]], c: false });
      } else if (command === 'Z') {
        closeOutline(outline);
      } else {
        const [x1, y1, x2, y2, endX, endY] = toCurve(command, numbers, x, y);
        // Handles are stored relative to their corner: a control point at (20, 10) seen from (10,
        // 10) becomes [10, 0].
        outline.o[outline.o.length - 1] = [round(x1 - x), round(y1 - y)];
        outline.v.push([round(endX), round(endY)]);
        outline.i.push([round(x2 - endX), round(y2 - endY)]);
        outline.o.push([0, 0]);
      }
    });
  return outlines;
}

const round = (value: number) => Math.round(value * 100) / 100;

function toCurve(
  command: string,
  n: number[],
  x: number,
  y: number,
): [number, number, number, number, number, number] {
  const point = (endX: number, endY: number): ReturnType<typeof toCurve> => [x, y, endX, endY, endX, endY];
  switch (command) {
    case 'H':
      return point(n[0]!, y);
    case 'V':
      return point(x, n[0]!);
    case 'L':
      return point(n[0]!, n[1]!);
    case 'Q': {
      const [cx, cy, endX, endY] = n as [number, number, number, number];
      const toward = (from: number, to: number) => from + (2 / 3) * (to - from);
      return [toward(x, cx), toward(y, cy), toward(endX, cx), toward(endY, cy), endX, endY];
    }
    default:
      // Already a cubic curve with six numbers, since arcs and short forms were converted before.
      return n as ReturnType<typeof toCurve>;
  }
}

/** Removes the duplicate point if the path already returns to its start. */
function closeOutline(outline: Outline): void {
  outline.c = true;
  const [[startX, startY], [endX, endY]] = [outline.v[0]!, outline.v.at(-1)!];
  if (outline.v.length < 2 || Math.hypot(startX - endX, startY - endY) > 0.05) return;
  outline.v.pop();
  outline.o.pop();
  // The first corner takes over the incoming handle of the removed duplicate, which keeps the
  // closing curve intact.
  outline.i[0] = outline.i.pop()!;
}
