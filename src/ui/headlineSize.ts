/** Widths of the headline's letters, in parts of the font size. */
const letterWidth = (letter: string): number => {
  if (/[fijlrt]/.test(letter)) return 0.36;
  if (/[mwMW]/.test(letter)) return 0.9;
  return /\p{Lu}/u.test(letter) ? 0.67 : 0.58;
};

/** The largest size, up to the usual one, at which the longest word stays whole. */
export function headlineSize(headline: string, width: number, usualSize: number): number {
  const widths = headline
    .split(/[\s-]/)
    .map((word) => [...word].reduce((sum, letter) => sum + letterWidth(letter), 0));
  return Math.min(usualSize, Math.floor(width / Math.max(1, ...widths)));
}
