export type VersionOperator = '>' | '>=' | '<' | '<=' | '=';

/**
 * Compares dotted version texts part by part as numbers: "V1.1.1.676" is older than
 * "V1.1.1.1305". Only digits count. A missing version fulfils no condition, and a part without a
 * number on either side decides nothing.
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
