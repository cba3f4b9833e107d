/*
 * Checks which control is picked when several products share one detail screen. The local
 * configurations of five products and a handmade dimmer go into the function in different mixes,
 * and the ids of the returned widgets are compared. Three outcomes are kept apart: a list with one
 * widget, an empty list and undefined.
 */
import { describe, expect, it } from 'vitest';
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

const colourLamp = getLocalConfigByProductId(ProductIds.E27_RGB)!;
const whiteLamp = getLocalConfigByProductId(ProductIds.E27)!;
const ledShield = getLocalConfigByProductId(ProductIds.VANTERI_BLACK_SHIELD)!;
const purifier = getLocalConfigByProductId(ProductIds.AIR_PUVRA)!;
const fountain = getLocalConfigByProductId(ProductIds.PET_WATER_FOUNTAIN)!;
/** A product that can only be dimmed. */
const dimmer = { widgets: [{ widget: LampBrightnessWidgetId, category: 'detailscreen' }] };

describe('the controls that several products have in common', () => {
  // The order of the products doesn't matter: the purifier comes first in its mix, yet the lamp's
  // widget wins. In the mix with the dimmer, brightness is found before colour temperature, so the
  // exception for white lamps and LED shields doesn't apply.
  it.each([
    ['colour lamps', [colourLamp, colourLamp], LampDualColorWidgetId],
    ['colour lamps and white lamps', [colourLamp, whiteLamp], LampColorTempWidgetId],
    ['colour lamps and an LED shield', [colourLamp, ledShield], LedShieldDualColorWidgetId],
    ['white lamps, an LED shield and a dimmer', [whiteLamp, ledShield, dimmer], LampBrightnessWidgetId],
    ['a colour lamp and a purifier', [purifier, colourLamp], LampDualColorWidgetId],
    ['a purifier alone', [purifier], AirPuvraAllControlWidgetId],
  ])('are found for %s', (_, configs, widget) => {
    expect(getMutualDetailWidgetsConfigs(configs)?.map((config) => config.widget)).toEqual([widget]);
  });

  // Without the dimmer, colour temperature and the shield's colours are the first two finds, which
  // is the pair that the function rules out.
  it('are an empty list for white lamps and an LED shield', () => {
    expect(getMutualDetailWidgetsConfigs([whiteLamp, ledShield])).toEqual([]);
  });

  it('are missing for products without controls', () => {
    expect(getMutualDetailWidgetsConfigs([fountain])).toBeUndefined();
  });
});
