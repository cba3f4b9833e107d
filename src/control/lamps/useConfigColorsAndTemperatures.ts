import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import { getConfigColors, getConfigTemperatures } from '#/core/appSlice';

export function useConfigColorsAndTemperatures() {
  const colors = useSelector(getConfigColors);
  const temperatures = useSelector(getConfigTemperatures);
  return useMemo(() => ({ colors, temperatures }), [colors, temperatures]);
}
