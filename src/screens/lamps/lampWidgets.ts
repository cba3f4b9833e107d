import { LampColorPresets, LampColorPresetsGroup } from '#/control/lamps/LampColorPresets';
import {
  LampBrightnessWidgetId,
  LampColorPresetsWidgetId,
  LampColorTempWidgetId,
  LampDualColorWidgetId,
  LedShieldDualColorWidgetId,
} from '../widgets/widgetIds';
import type { Widget } from '../widgets/widgetRegistry';
import { LampBrightness, LampGroupBrightness } from './LampBrightness';
import { LampColorTempGroupWidget, LampColorTempWidget } from './LampColorTempWidget';
import { LampDualColorGroupWidget, LampDualColorWidget } from './LampDualColorWidget';
import { LedShieldDualColorGroupWidget, LedShieldDualColorWidget } from './LedShieldDualColorWidget';

/** The widgets on the detail screens of lamps and their groups. */
export const lampWidgets = {
  [LampColorPresetsWidgetId]: { device: LampColorPresets, group: LampColorPresetsGroup },
  [LampBrightnessWidgetId]: { device: LampBrightness, group: LampGroupBrightness },
  [LampColorTempWidgetId]: { device: LampColorTempWidget, group: LampColorTempGroupWidget },
  [LampDualColorWidgetId]: { device: LampDualColorWidget, group: LampDualColorGroupWidget },
  [LedShieldDualColorWidgetId]: { device: LedShieldDualColorWidget, group: LedShieldDualColorGroupWidget },
} satisfies Record<string, Widget>;
