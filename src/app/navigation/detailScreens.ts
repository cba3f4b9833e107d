import { airPuvraWidgets } from '#/screens/appliances/airPuvra/airPuvraWidgets';
import { vacuumWidgets } from '#/screens/appliances/vacuum/vacuumWidgets';
import { lampWidgets } from '#/screens/lamps/lampWidgets';
import { registerWidgets } from '#/screens/widgets/widgetRegistry';

/** They come with the screens that show them, so that the home is there without them. */
registerWidgets({ ...lampWidgets, ...vacuumWidgets, ...airPuvraWidgets });

export { DeviceDetailsScreen } from '#/screens/detail/DeviceDetailsScreen';
export { DeviceGroupDetailsScreen } from '#/screens/detail/DeviceGroupDetailsScreen';
