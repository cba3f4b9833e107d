/** Returns which eighths of a pie chart are filled up to their edges, counted clockwise from the top. */
export function findFilledEighths(chart: SVGSVGElement): number[] {
  const radius = chart.width.baseVal.value / 2;
  const filling = chart.querySelector('path')!;
  const isFilledAt = (turn: number) => {
    const angle = turn * 2 * Math.PI;
    const [x, y] = [radius + 0.95 * radius * Math.sin(angle), radius - 0.95 * radius * Math.cos(angle)];
    return filling.isPointInFill(new DOMPoint(x, y));
  };
  return [1, 2, 3, 4, 5, 6, 7, 8].filter(
    (eighth) => isFilledAt((eighth - 0.99) / 8) && isFilledAt((eighth - 0.01) / 8),
  );
}
