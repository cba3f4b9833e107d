/** Returns the heading of an admin tool. These tools are always in English. */
export const adminHeading = (headline: string) => ({
  overline: 'Admin',
  headline,
  paragraph: 'Right stuff for men with beards 😉',
});
