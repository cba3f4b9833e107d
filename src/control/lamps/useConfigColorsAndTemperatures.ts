import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import { getConfigColors, getConfigTemperatures } from '#/core/appSlice';

/** Returns the colours and whites that a lamp's controls offer. */
export function useConfigColorsAndTemperatures() {
  const colors = useSelector(getConfigColors);
  const temperatures = useSelector(getConfigTemperatures);
  return useMemo(() => ({ colors, temperatures }), [colors, temperatures]);
}
