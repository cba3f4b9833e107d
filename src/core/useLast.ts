import { useRef } from 'react';

/** The value, or the last one that there was: a screen that slides away still shows it. */
export function useLast<T>(value: T | undefined): T | undefined {
  const last = useRef(value);
  if (value !== undefined) last.current = value;
  return last.current;
}
