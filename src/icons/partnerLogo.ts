/**
 * Describes two blades that mirror each other around x = 74.5.
 */
export const partnerLogo = {
  width: 149,
  height: 248,
  blades: ['M7 6L68 37V242L30 178Z', 'M142 6L81 37V242L119 178Z'],
} as const;
