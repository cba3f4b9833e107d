import type { ComponentType } from 'react';
import { SuctionPowerLevels, VacuumCleanerWorkingModes } from '#/devices/vacuum';
import { DefaultSP, Eco, Edge, Max, Maxx, Smart, Spot, SurfaceEco } from '#/icons';
import type { IconProps } from '#/icons/IconProps';

export const MODE_TRAIT_ID = '@core/traits/working-mode';
export const SUCTION_TRAIT_ID = '@core/traits/suction';
export const BEEPING_TRAIT_ID = '@core/traits/beeping';

interface Choice {
  /** The key of the choice's title in the section "cleaning_mode" or "suction_power" of the app's texts. */
  label: string;
  icon: ComponentType<IconProps>;
}

export interface CleaningMode extends Choice {
  mode: number;
}

export interface SuctionPower extends Choice {
  suction: number;
}

const { SMART, RANDOM, SPIRAL, WALL_FOLLOW } = VacuumCleanerWorkingModes;
const { MAX, STRONG, NORMAL, SMALL } = SuctionPowerLevels;

/** The cleaning modes that users can choose, in display order. */
export const vacuumCleanerModes: readonly CleaningMode[] = [
  { mode: SMART, label: 'smart', icon: Smart },
  { mode: RANDOM, label: 'surface_eco', icon: SurfaceEco },
  { mode: SPIRAL, label: 'spot', icon: Spot },
  { mode: WALL_FOLLOW, label: 'edge', icon: Edge },
];

/** In display order, the strongest first. */
export const suctionPowerLevels: readonly SuctionPower[] = [
  { suction: MAX, label: 'maxx', icon: Maxx },
  { suction: STRONG, label: 'max', icon: Max },
  { suction: NORMAL, label: 'default', icon: DefaultSP },
  { suction: SMALL, label: 'eco', icon: Eco },
];
