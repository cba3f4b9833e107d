const ORDINARY_SIZE = 16;

/** How much larger than usual the user wants texts: 1.5 is half as large again. */
export const getFontScale = async (): Promise<number> =>
  Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / ORDINARY_SIZE || 1;
