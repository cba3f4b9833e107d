const SHORTEST_STROKE = 15;

/** Returns the letter of a stroke's direction. Strokes that are too short or exactly diagonal count as taps. */
export function strokeOf(dx: number, dy: number): 'L' | 'R' | 'U' | 'D' | 'T' {
  const across = Math.abs(dx);
  const along = Math.abs(dy);
  if (across > SHORTEST_STROKE && across > along) return dx > 0 ? 'R' : 'L';
  if (along > SHORTEST_STROKE && along > across) return dy > 0 ? 'D' : 'U';
  return 'T';
}
