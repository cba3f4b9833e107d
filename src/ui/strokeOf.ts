const SHORTEST_STROKE = 15;

/** The letter of a stroke; what is too short or exactly diagonal is a tap. */
export function strokeOf(dx: number, dy: number): 'L' | 'R' | 'U' | 'D' | 'T' {
  const across = Math.abs(dx);
  const along = Math.abs(dy);
  if (across > SHORTEST_STROKE && across > along) return dx > 0 ? 'R' : 'L';
  if (along > SHORTEST_STROKE && along > across) return dy > 0 ? 'D' : 'U';
  return 'T';
}
