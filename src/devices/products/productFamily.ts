/**
 * Words in product ids that identify the product family. Their order matters, because the ids of the LED strip also
 * contain "lighting".
 */
export const IdentVariants = {
  zr2: 'zr2',
  'tr-vqmx5': 'tr-vqmx5',
  ledshield: 'ledshield',
  lighting: 'lighting',
  airpurifier: 'airpurifier',
  drinu: 'drinu',
} as const;
export type IdentVariants = (typeof IdentVariants)[keyof typeof IdentVariants];

export const getIdentTypeByProductId = (productId: string | null | undefined): IdentVariants | undefined =>
  Object.values(IdentVariants).find((word) => productId?.includes(word));
