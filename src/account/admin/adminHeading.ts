/** Returns the heading of an admin tool, which isn't translated. */
export const adminHeading = (headline: string) => ({
  overline: 'Admin',
  headline,
  paragraph: 'Right stuff for men with beards 😉',
});
