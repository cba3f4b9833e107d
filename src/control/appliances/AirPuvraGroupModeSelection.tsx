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
  group: { id: string };
  height?: number;
}

export function AirPuvraGroupModeSelection({ group: { id }, height }: AirPuvraGroupModeSelectionProps) {
  // Where the run modes differ, a fan level that the members share is not how all of them run.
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
