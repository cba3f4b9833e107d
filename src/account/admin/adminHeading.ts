/** These tools speak English to everybody. */
export const adminHeading = (headline: string) => ({
  overline: 'Admin',
  headline,
  paragraph: 'Right stuff for men with beards 😉',
});
