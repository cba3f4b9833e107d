import { VacuumAllControlWidgetId } from '../../widgets/widgetIds';
import type { Widget } from '../../widgets/widgetRegistry';
import { VacuumAllControlWidget } from './VacuumAllControlWidget';
import { VacuumCleanerGroupControlsWidget } from './VacuumCleanerGroupControlsWidget';

export const vacuumWidgets = {
  [VacuumAllControlWidgetId]: { device: VacuumAllControlWidget, group: VacuumCleanerGroupControlsWidget },
} satisfies Record<string, Widget>;
