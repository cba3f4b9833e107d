import { useEffect, useState } from 'react';
import { LampColorMode } from '#/devices/lampColorMode';
import { ActiveSceneTraitId, ColorModeTraitId } from '#/devices/products/traitIds';
import { useDeviceGroupStateSelector } from '../groups/useDeviceGroupStateSelector';

const { RGB, CCT, CMD, SCENE } = LampColorMode;

/** Milliseconds in which the reports of all members arrive. */
const SETTLING_TIME = 100;

/** The mode that the lamps of a group or room share, once they have all told it; colours while they differ. */
export function useGroupDeviceMode(entityId: string): LampColorMode {
  const [mode] = useDeviceGroupStateSelector<LampColorMode>(entityId, ColorModeTraitId, RGB);
  const [scene] = useDeviceGroupStateSelector(entityId, ActiveSceneTraitId);
  const shared = mode === CCT ? CCT : mode !== CMD ? RGB : scene === undefined ? CMD : SCENE;
  const [settled, setSettled] = useState<LampColorMode>(shared);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(shared), SETTLING_TIME);
    return () => clearTimeout(timer);
  }, [mode, scene, shared]);
  return settled;
}
