/** Returns the approximate width of a headline's letter, relative to the font size. */
const letterWidth = (letter: string): number => {
  if (letter === '\u00AD') return 0; // a soft hyphen
  if (/[fijlrt\s]/.test(letter)) return 0.36;
  if (/[mwMW]/.test(letter)) return 0.9;
  return /\p{Lu}/u.test(letter) ? 0.67 : 0.58;
};

const widthOf = (text: string): number => [...text].reduce((sum, letter) => sum + letterWidth(letter), 0);

/** Returns the largest font size, up to `defaultSize`, at which the longest word fits on one line. */
export const headlineSize = (headline: string, width: number, defaultSize: number): number =>
  getFittingFontSize(headline.split(/[\s-]/).reduce(wider), width, defaultSize);

const wider = (one: string, other: string) => (widthOf(other) > widthOf(one) ? other : one);

/** Returns the largest font size, up to `defaultSize`, at which the whole text fits on one line. */
export const getFittingFontSize = (text: string, width: number, defaultSize: number): number =>
  Math.min(defaultSize, Math.floor(width / Math.max(1, widthOf(text))));
