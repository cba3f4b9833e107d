import { airPuvraWidgets } from '#/screens/appliances/airPuvra/airPuvraWidgets';
import { vacuumWidgets } from '#/screens/appliances/vacuum/vacuumWidgets';
import { lampWidgets } from '#/screens/lamps/lampWidgets';
import type { detailWidgetIds } from '#/screens/widgets/widgetIds';
import { registerWidgets, type Widget } from '#/screens/widgets/widgetRegistry';

/** They come with the screens that show them, so that the home is there without them. */
const widgets: Record<(typeof detailWidgetIds)[number], Widget> = {
  ...lampWidgets,
  ...vacuumWidgets,
  ...airPuvraWidgets,
};
registerWidgets(widgets);

export { DeviceDetailsScreen } from '#/screens/detail/DeviceDetailsScreen';
export { DeviceGroupDetailsScreen } from '#/screens/detail/DeviceGroupDetailsScreen';
