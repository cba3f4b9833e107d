export type VersionOperator = '>' | '>=' | '<' | '<=' | '=';

/**
 * Compares two versions, and returns whether `operator` applies: ">" means that the first one is newer. The parts
 * between the dots are compared as numbers, so "V1.1.1.676" is older than "V1.1.1.1305". Characters other than digits
 * are ignored, and so are parts that have no digits in one of the versions. Returns false if a version is missing.
 */
export function compare(
  first: string | null | undefined,
  second: string | null | undefined,
  operator: VersionOperator = '>',
): boolean {
  if (!first || !second) return false;
  const others = numbersOf(second);
  for (const [position, number] of numbersOf(first).entries()) {
    const difference = number - (others[position] ?? Number.NaN);
    if (difference) return difference > 0 ? operator.startsWith('>') : operator.startsWith('<');
  }
  return operator.endsWith('=');
}

const numbersOf = (version: string): number[] =>
  version.split('.').map((part) => Number.parseInt(part.replace(/\D/g, ''), 10));
