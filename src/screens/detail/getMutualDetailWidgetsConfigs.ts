import {
  DETAIL_SCREEN_WIDGET_CATEGORY,
  type ProductConfig,
  type WidgetConfig,
} from '#/devices/products/productConfig';
import {
  AirPuvraAllControlWidgetId,
  LampBrightnessWidgetId,
  LampColorTempWidgetId,
  LampDualColorWidgetId,
  LedShieldDualColorWidgetId,
  VacuumAllControlWidgetId,
} from '../widgets/widgetIds';

/** The known widgets, from those that most products support to those for a single kind of device. */
const mostCommonFirst = [
  LampBrightnessWidgetId,
  LampColorTempWidgetId,
  LedShieldDualColorWidgetId,
  LampDualColorWidgetId,
  VacuumAllControlWidgetId,
  AirPuvraAllControlWidgetId,
];

/**
 * Returns a list with the one widget that can control devices of all these products. The list is empty if they have
 * nothing in common. Returns undefined if none of them has a known widget for its detail screen.
 */
export function getMutualDetailWidgetsConfigs(
  configurations?: readonly Pick<ProductConfig, 'widgets'>[],
): WidgetConfig[] | undefined {
  if (!configurations) return [];
  const detailWidgets = configurations
    .flatMap(({ widgets }) => widgets)
    .filter(({ category }) => category === DETAIL_SCREEN_WIDGET_CATEGORY);
  const found = mostCommonFirst.flatMap((id) => detailWidgets.find(({ widget }) => widget === id) ?? []);
  const [first, second] = found;
  // White lamps can't show colours, and LED shields can't show white, so no widget can control both.
  if (first?.widget === LampColorTempWidgetId && second?.widget === LedShieldDualColorWidgetId) return [];
  return first && [first];
}
