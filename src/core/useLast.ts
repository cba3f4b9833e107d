import { useRef } from 'react';

/** Returns the value, or the last one that was defined, so that a screen can still show it while it slides away. */
export function useLast<T>(value: T | undefined): T | undefined {
  const last = useRef(value);
  if (value !== undefined) last.current = value;
  return last.current;
}
