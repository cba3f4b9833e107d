import { AirPuvraAllControlWidgetId } from '../../widgets/widgetIds';
import type { Widget } from '../../widgets/widgetRegistry';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';
import { AirPuvraGroupControlsWidget } from './AirPuvraGroupControlsWidget';

/** The widgets on the detail screens of air purifiers and their groups. */
export const airPuvraWidgets = {
  [AirPuvraAllControlWidgetId]: { device: AirPuvraAllControlWidget, group: AirPuvraGroupControlsWidget },
} satisfies Record<string, Widget>;
