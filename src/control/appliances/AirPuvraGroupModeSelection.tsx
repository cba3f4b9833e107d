/*
 * Connects the strip of running modes to a group of purifiers. The group hooks combine the
 * members' values into one, so the strip gets a single state as it would for one device. Run mode
 * and fan power can be changed from here, while the status and the pet timer are only read.
 */
import { StatusTraitId } from '#/devices/products/traitIds';
import { useDeviceGroupState } from '../groups/useDeviceGroupState';
import { useDeviceGroupStateSelector } from '../groups/useDeviceGroupStateSelector';
import {
  AIR_PUVRA_FAN_POWER_TRAIT_ID,
  AIR_PUVRA_PET_MODE_TIMER_TRAIT_ID,
  AIR_PUVRA_RUN_MODE_TRAIT_ID,
} from './purifierTraits';
import { RunningModeStrip } from './RunningModeStrip';

interface AirPuvraGroupModeSelectionProps {
  /**
   * The hooks look everything up by this id, so any object that has one will do.
   */
  group: { id: string };
  height?: number;
}

export function AirPuvraGroupModeSelection({ group: { id }, height }: AirPuvraGroupModeSelectionProps) {
  // Null if the purifiers run in different modes. With undefined, a fan level that they share would be highlighted.
  const [runMode, setRunMode] = useDeviceGroupState<number | null>(id, AIR_PUVRA_RUN_MODE_TRAIT_ID, null);
  const [fanPower, setFanPower] = useDeviceGroupState<number>(id, AIR_PUVRA_FAN_POWER_TRAIT_ID);
  const [status] = useDeviceGroupStateSelector(id, StatusTraitId);
  const [petTimer] = useDeviceGroupStateSelector<number>(id, AIR_PUVRA_PET_MODE_TIMER_TRAIT_ID);
  return (
    <RunningModeStrip
      isGroup
      state={{ status, runMode, fanPower, petTimer }}
      setters={{ runMode: setRunMode, fanPower: setFanPower }}
      height={height}
    />
  );
}
