/**
 * Words that name a product family inside its product ids. They are tried in this order: the ids
 * of the LED strip hold "lighting" too.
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
