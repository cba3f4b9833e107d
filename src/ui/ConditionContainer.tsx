/*
 * Draws its children if `condition` is truthy, and nothing otherwise, for example for 0.
 */
import type { ReactNode } from 'react';

export const ConditionContainer = ({ condition, children }: { condition: unknown; children: ReactNode }) =>
  condition ? children : null;
