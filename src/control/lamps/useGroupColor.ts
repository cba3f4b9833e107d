import type { RGBColor } from '#/core/colors/colors';
import { ColorTraitId } from '#/devices/products/traitIds';
import { useDeviceGroupStateSelector } from '../groups/useDeviceGroupStateSelector';

/** Returns the colour that all connected lamps in a group or room share. */
export const useGroupColor = (entityId: string): RGBColor | undefined =>
  useDeviceGroupStateSelector<RGBColor>(entityId, ColorTraitId)[0];
