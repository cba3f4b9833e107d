/** The ids of widgets in product configurations. */
export const LampWidgetId = '@pmr/widget/lamp-default';
export const LampBrightnessWidgetId = '@pmr/widget/lamp-brightness';
export const LampColorTempWidgetId = '@pmr/widget/lamp-color-temp';
export const LampDualColorWidgetId = '@pmr/widget/lamp-dual-color';
export const LampColorPresetsWidgetId = '@pmr/widget/lamp-color-presets';
export const LedShieldWidgetId = '@vtb/widget/ledshield-default';
export const LedShieldDualColorWidgetId = '@vtb/widget/ledshield-dual-color';
export const VacuumWidgetId = '@pmr/widget/vacuumcleaner-default';
export const VacuumAllControlWidgetId = '@pmr/widget/vacuumcleaner-zr2';
export const AirPuvraWidgetId = '@pmr/widget/airpurifier-default';
export const AirPuvraAllControlWidgetId = '@pmr/widget/airpurifier-pq3';
