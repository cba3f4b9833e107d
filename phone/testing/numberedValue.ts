/** A value that is so long that a phone can be killed while it writes it. It starts with its number. */
export const numberedValue = (number: number): string =>
  `${number} ${String(number % 10).repeat(20_000_000)}`;
