import { type ReactNode, useMemo, useState } from 'react';
import { clamp } from '#/core/numbers';
import {
  type ScrollActions,
  ScrollActionsContext,
  type ScrollValues,
  ScrollValuesContext,
} from './scrollContext';

const MAX_OFFSET = 30;

const scrollValuesAt = (offset: number): ScrollValues => ({
  offset: clamp(offset, 0, MAX_OFFSET),
  visible: offset > MAX_OFFSET,
  opacity: clamp((offset * 30) / 1000, 0, 1),
  maxOffset: MAX_OFFSET,
});

export function ScrollProvider({ children }: { children: ReactNode }) {
  const [values, setValues] = useState(() => scrollValuesAt(0));
  const actions = useMemo<ScrollActions>(
    () => ({
      updateOffset: (offset) => setValues(scrollValuesAt(offset)),
      reset: () => setValues((last) => ({ ...last, visible: false })),
    }),
    [],
  );
  return (
    <ScrollActionsContext value={actions}>
      <ScrollValuesContext value={values}>{children}</ScrollValuesContext>
    </ScrollActionsContext>
  );
}
