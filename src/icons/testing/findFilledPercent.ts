/**
 * Returns which part of a progress ring is filled, in percent of a turn, counted clockwise from the top. Throws if nothing
 * is filled, or if the filling has gaps.
 */
export function findFilledPercent(ring: SVGSVGElement): { from: number; to: number } {
  const [, progress] = ring.querySelectorAll('circle'); // the first circle is the empty ring
  const center = ring.width.baseVal.value / 2;
  const radius = progress!.r.baseVal.value;
  const toCircle = progress!.getCTM()!.inverse();
  const isFilledAt = (percent: number) => {
    const angle = (percent / 100) * 2 * Math.PI;
    const point = new DOMPoint(center + radius * Math.sin(angle), center - radius * Math.cos(angle));
    return progress!.isPointInStroke(point.matrixTransform(toCircle));
  };

  const filled = Array.from({ length: 100 }, (_, percent) => percent).filter((percent) =>
    isFilledAt(percent + 0.5),
  );
  const [from, to] = [filled[0], filled.at(-1)];
  if (from === undefined || to === undefined) throw new Error('Nothing is filled');
  if (filled.length !== to + 1 - from) throw new Error(`The filling has gaps: ${filled.join(' ')}`);
  return { from, to: to + 1 };
}
