import { expect, test } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { getLocalConfigByProductId } from '#/devices/products/productConfigs/localConfigs';
import {
  AirPuvraAllControlWidgetId,
  LampBrightnessWidgetId,
  LampColorTempWidgetId,
  LampDualColorWidgetId,
  LedShieldDualColorWidgetId,
} from '../widgets/widgetIds';
import { getMutualDetailWidgetsConfigs } from './getMutualDetailWidgetsConfigs';

const { E27, E27_RGB, VANTERI_BLACK_SHIELD, AIR_PUVRA, PET_WATER_FOUNTAIN } = ProductIds;
const dimmer = { widgets: [{ widget: LampBrightnessWidgetId, category: 'detailscreen' }] };

test.each([
  ['colour lamps', [E27_RGB, E27_RGB], [LampDualColorWidgetId]],
  ['colour and white lamps', [E27_RGB, E27], [LampColorTempWidgetId]],
  ['colour lamps and a shield', [E27_RGB, VANTERI_BLACK_SHIELD], [LedShieldDualColorWidgetId]],
  ['white lamps and a shield', [E27, VANTERI_BLACK_SHIELD], []],
  ['white lamps, a shield, a dim-only lamp', [E27, VANTERI_BLACK_SHIELD, dimmer], [LampBrightnessWidgetId]],
  ['a lamp and a purifier', [AIR_PUVRA, E27_RGB], [LampDualColorWidgetId]],
  ['a purifier', [AIR_PUVRA], [AirPuvraAllControlWidgetId]],
  ['fountains', [PET_WATER_FOUNTAIN], undefined],
])('returns the common widget for %s', (_what, products, widgets) => {
  const configs = products.map((product) =>
    typeof product === 'string' ? getLocalConfigByProductId(product)! : product,
  );
  expect(getMutualDetailWidgetsConfigs(configs)?.map(({ widget }) => widget)).toEqual(widgets);
});
