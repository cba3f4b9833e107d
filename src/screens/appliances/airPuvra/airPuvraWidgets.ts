import { AirPuvraAllControlWidgetId } from '../../widgets/widgetIds';
import type { Widget } from '../../widgets/widgetRegistry';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';
import { AirPuvraGroupControlsWidget } from './AirPuvraGroupControlsWidget';

export const airPuvraWidgets = {
  [AirPuvraAllControlWidgetId]: { device: AirPuvraAllControlWidget, group: AirPuvraGroupControlsWidget },
} satisfies Record<string, Widget>;
