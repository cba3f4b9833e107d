import { useEffect, useState } from 'react';
import { LampColorMode } from '#/devices/lampColorMode';
import { ActiveSceneTraitId, ColorModeTraitId } from '#/devices/products/traitIds';
import { useDeviceGroupStateSelector } from '../groups/useDeviceGroupStateSelector';

const { RGB, CCT, CMD, SCENE } = LampColorMode;

/** How long the lamps of a group or room may take to report a change, in milliseconds. */
const SETTLING_TIME = 100;

/**
 * Returns the mode that the lamps in a group or room share, or `RGB` if they differ. After a change, the old mode is
 * returned until all lamps have had time to report the new one.
 */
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
