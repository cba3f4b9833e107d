/** The partner's logo, two blades of light: outlines in a box 149 wide and 248 high. */
export const partnerLogo = {
  width: 149,
  height: 248,
  blades: ['M7 6L68 37V242L30 178Z', 'M142 6L81 37V242L119 178Z'],
} as const;
