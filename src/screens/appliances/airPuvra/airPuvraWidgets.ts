import { AirPuvraAllControlWidgetId } from '../../widgets/widgetIds';
import type { Widget } from '../../widgets/widgetRegistry';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';
import { AirPuvraGroupControlsWidget } from './AirPuvraGroupControlsWidget';

/** What the screens of air purifiers and their groups show. */
export const airPuvraWidgets: Record<string, Widget> = {
  [AirPuvraAllControlWidgetId]: { device: AirPuvraAllControlWidget, group: AirPuvraGroupControlsWidget },
};
