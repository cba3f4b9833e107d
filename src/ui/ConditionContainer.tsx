import type { ReactNode } from 'react';

/** Draws its children only while the condition holds. */
export const ConditionContainer = ({ condition, children }: { condition: unknown; children: ReactNode }) =>
  condition ? children : null;
