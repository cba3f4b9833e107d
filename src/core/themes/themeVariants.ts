/** Ids of the built-in themes that the code refers to. */
export const ThemeVariants = { TOVRA_LIGHT: '1', TOVRA_DARK: '2', VANTERI: '4' } as const;
