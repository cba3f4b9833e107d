import type { RGBColor } from '#/core/colors/colors';
import { ColorTraitId } from '#/devices/products/traitIds';
import { useDeviceGroupStateSelector } from '../groups/useDeviceGroupStateSelector';

/** The colour that all connected lamps of a group or room report. */
export const useGroupColor = (entityId: string): RGBColor | undefined =>
  useDeviceGroupStateSelector<RGBColor>(entityId, ColorTraitId)[0];
