import type { RGBColor } from '#/core/colors/colors';
import { ColorTraitId } from '#/devices/products/traitIds';
import { useDeviceGroupStateSelector } from '../groups/useDeviceGroupStateSelector';

/** The colour that all connected lamps of a group or room report, else the fallback. */
export const useGroupColor = <Fallback extends RGBColor | undefined>(
  entityId: string,
  fallback: Fallback,
): RGBColor | Fallback => useDeviceGroupStateSelector<RGBColor>(entityId, ColorTraitId)[0] ?? fallback;
