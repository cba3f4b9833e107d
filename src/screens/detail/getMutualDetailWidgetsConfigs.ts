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

/** From the controls that most products understand to those of one kind alone. */
const mostCommonFirst = [
  LampBrightnessWidgetId,
  LampColorTempWidgetId,
  LedShieldDualColorWidgetId,
  LampDualColorWidgetId,
  VacuumAllControlWidgetId,
  AirPuvraAllControlWidgetId,
];

/**
 * The one widget that can control devices of all these products. An empty list says that they have
 * nothing in common, none at all that no product names a widget for its detail screen.
 */
export function getMutualDetailWidgetsConfigs(
  configurations?: readonly Pick<ProductConfig, 'widgets'>[],
): WidgetConfig[] | undefined {
  if (!configurations) return [];
  const named = configurations
    .flatMap(({ widgets }) => widgets)
    .filter(({ category }) => category === DETAIL_SCREEN_WIDGET_CATEGORY);
  const found = mostCommonFirst.flatMap((id) => named.find(({ widget }) => widget === id) ?? []);
  const [first, second] = found;
  // White lamps show no colour, and the shield no white.
  if (first?.widget === LampColorTempWidgetId && second?.widget === LedShieldDualColorWidgetId) return [];
  return first && [first];
}
