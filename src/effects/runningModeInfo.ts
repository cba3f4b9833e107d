import { RunningModes } from '#/devices/effects/runningModes';
import { AutomaticMode, FanPowerLevel1, FanPowerLevel2, FanPowerLevel3, PetMode, SleepMode } from '#/icons';

/** The air purifier's modes as buttons; their texts are "air_puvra:running_modes:" and the mode. */
export const runningModeInfo = {
  [RunningModes.LEVEL_1]: { mode: RunningModes.LEVEL_1, icon: FanPowerLevel1, order: 1 },
  [RunningModes.LEVEL_2]: { mode: RunningModes.LEVEL_2, icon: FanPowerLevel2, order: 2 },
  [RunningModes.LEVEL_3]: { mode: RunningModes.LEVEL_3, icon: FanPowerLevel3, order: 3 },
  [RunningModes.AUTO_MODE]: { mode: RunningModes.AUTO_MODE, icon: AutomaticMode, order: 4 },
  [RunningModes.SLEEP_MODE]: { mode: RunningModes.SLEEP_MODE, icon: SleepMode, order: 5 },
  [RunningModes.PET_MODE]: { mode: RunningModes.PET_MODE, icon: PetMode, order: 6 },
};

/** In the order of every strip of buttons. */
export const runningModes = Object.values(runningModeInfo).sort((one, other) => one.order - other.order);
