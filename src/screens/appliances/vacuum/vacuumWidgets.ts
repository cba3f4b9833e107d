import { VacuumAllControlWidgetId } from '../../widgets/widgetIds';
import type { Widget } from '../../widgets/widgetRegistry';
import { VacuumAllControlWidget } from './VacuumAllControlWidget';
import { VacuumCleanerGroupControlsWidget } from './VacuumCleanerGroupControlsWidget';

/** The widgets on the detail screens of robot vacuums and their groups. */
export const vacuumWidgets = {
  [VacuumAllControlWidgetId]: { device: VacuumAllControlWidget, group: VacuumCleanerGroupControlsWidget },
} satisfies Record<string, Widget>;
