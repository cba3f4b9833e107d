import { LampColorPresets, LampColorPresetsGroup } from '#/control/lamps/LampColorPresets';
import { LampColorPresetsWidgetId } from '../widgets/widgetIds';
import type { Widget } from '../widgets/widgetRegistry';

export const presetWidgets: Record<string, Widget> = {
  [LampColorPresetsWidgetId]: { device: LampColorPresets, group: LampColorPresetsGroup },
};
