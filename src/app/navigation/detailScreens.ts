import { airPuvraWidgets } from '#/screens/appliances/airPuvra/airPuvraWidgets';
import { vacuumWidgets } from '#/screens/appliances/vacuum/vacuumWidgets';
import { lampWidgets } from '#/screens/lamps/lampWidgets';
import { registerWidgets } from '#/screens/widgets/widgetRegistry';

/** Registered here, so that the widgets load with the detail screens and don't delay the home screen. */
registerWidgets({ ...lampWidgets, ...vacuumWidgets, ...airPuvraWidgets });

export { DeviceDetailsScreen } from '#/screens/detail/DeviceDetailsScreen';
export { DeviceGroupDetailsScreen } from '#/screens/detail/DeviceGroupDetailsScreen';
