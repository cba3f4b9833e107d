/** Returns a star with four points and sides that curve inwards. */
const sparkle = (x: number, y: number, r: number) =>
  `M${x} ${y - r}Q${x} ${y} ${x + r} ${y}Q${x} ${y} ${x} ${y + r}Q${x} ${y} ${x - r} ${y}Q${x} ${y} ${x} ${y - r}Z`;

/** Notes with sparkles around them, on a grid of 27. Used by the icon and by the animation that replaces it. */
export const MUSIC_NOTE = {
  pair: 'M7.3 8.05L18.2 5.45V17.6L13.6 19.4V17.7L16.6 16.5V7.55L8.9 9.4V20.05L3.45 22.07V20.35L7.3 18.95Z',
  single: 'M22.9 11.97L26.62 13.95V15.65L24.4 14.5V22.4L20.38 24.03V22.35L22.9 21.35Z',
  sparkleRight: sparkle(23, 5, 3),
  sparkleBelow: sparkle(13, 24, 3),
  sparkleLeft: sparkle(4, 4, 4),
};
