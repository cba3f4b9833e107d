/** Widths of the headline's letters, in parts of the font size. */
const letterWidth = (letter: string): number => {
  if (letter === '\u00AD') return 0; // a soft hyphen
  if (/[fijlrt\s]/.test(letter)) return 0.36;
  if (/[mwMW]/.test(letter)) return 0.9;
  return /\p{Lu}/u.test(letter) ? 0.67 : 0.58;
};

const widthOf = (text: string): number => [...text].reduce((sum, letter) => sum + letterWidth(letter), 0);

/** The largest size, up to the usual one, at which the longest word stays whole. */
export const headlineSize = (headline: string, width: number, usualSize: number): number =>
  lineSize(headline.split(/[\s-]/).reduce(longer), width, usualSize);

const longer = (one: string, other: string) => (widthOf(other) > widthOf(one) ? other : one);

/** The largest size, up to the usual one, at which the whole text stands on one line. */
export const lineSize = (text: string, width: number, usualSize: number): number =>
  Math.min(usualSize, Math.floor(width / Math.max(1, widthOf(text))));
