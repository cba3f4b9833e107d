/*
 * Connects the strip of running modes to a single purifier. Run mode and fan power come with
 * setters that the strip uses to change them, while the status and the pet timer are only read.
 * The status also depends on the connection.
 */
import { ConnectionStatus } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { StatusTraitId } from '#/devices/products/traitIds';
import { useDeviceState, useDeviceStateSelector } from '../useDeviceState';
import {
  AIR_PUVRA_FAN_POWER_TRAIT_ID,
  AIR_PUVRA_PET_MODE_TIMER_TRAIT_ID,
  AIR_PUVRA_RUN_MODE_TRAIT_ID,
} from './purifierTraits';
import { RunningModeStrip } from './RunningModeStrip';

interface AirPuvraModeSelectionProps {
  localDeviceId: string;
  height?: number;
}

export function AirPuvraModeSelection({ localDeviceId, height }: AirPuvraModeSelectionProps) {
  // Undefined until a value is known, so the strip has to cope with a missing mode.
  const [runMode, setRunMode] = useDeviceState<number | undefined>(
    localDeviceId,
    AIR_PUVRA_RUN_MODE_TRAIT_ID,
    undefined,
  );
  const [fanPower, setFanPower] = useDeviceState<number | undefined>(
    localDeviceId,
    AIR_PUVRA_FAN_POWER_TRAIT_ID,
    undefined,
  );
  const reported = useDeviceStateSelector(localDeviceId, StatusTraitId);
  // Ignores the last status of a purifier that is out of reach, because it may be outdated.
  const isConnected = useDeviceConnectionStatus(localDeviceId) === ConnectionStatus.connected;
  // Every connection status but "connected" hides the reported value. The run mode, fan power and
  // pet timer don't pass through this check.
  const status = isConnected ? reported : undefined;
  const petTimer = useDeviceStateSelector<number>(localDeviceId, AIR_PUVRA_PET_MODE_TIMER_TRAIT_ID);
  return (
    <RunningModeStrip
      state={{ status, runMode, fanPower, petTimer }}
      setters={{ runMode: setRunMode, fanPower: setFanPower }}
      height={height}
    />
  );
}
