import { Power, WifiOff } from 'lucide';
import { type Mark, picture } from './drawing/Drawing';
import { FIXED_COLORS } from './drawing/fixedColors';
import { circle } from './drawing/paths';
import { area, fill, line, type Paint, place } from './drawing/shapes';

const SIZE = 50;
const power = (paint: Paint) => place([line(Power, paint, 2.5)], 13, 12.5);
const face = (paint: Paint) => fill(circle(25, 25, 20), paint);
/** Outlines the button, which in some themes has nearly the same colour as its card. */
const rim = { ...line(circle(25, 25, 19.5), 'iconColor', 1), opacity: 0.2 };
/** A ring around the button of a device that is on, because some themes use the same colour for on and off. */
const glow = (paint: Paint) => line(circle(25, 25, 23.5), paint);
const warning: Mark = { symbol: 'warning', paint: FIXED_COLORS.amber };

export const TurnOn = picture(
  () => [glow('backgroundColor'), face('backgroundColor'), ...power('iconColor')],
  SIZE,
);
export const TurnOff = picture(() => [face('backgroundColor'), rim, ...power('iconColor')], SIZE);
export const TurnOnWarning = picture(
  () => [glow('primaryColor'), face('backgroundColor'), rim, ...power('iconColor')],
  SIZE,
  SIZE,
  warning,
);
export const TurnOffWarning = picture(
  () => [face('backgroundColor'), rim, ...power('iconColor')],
  SIZE,
  SIZE,
  warning,
);

/**
 * A power button in the colour of the light. A border and a white disc behind the symbol keep it visible in any colour.
 */
export const TurnOnSecondary = picture(
  () => [
    area(circle(25, 25, 23.5), 'selectedColor', FIXED_COLORS.slate, 1),
    fill(circle(25, 25, 16), FIXED_COLORS.paper),
    ...power(FIXED_COLORS.ink),
  ],
  SIZE,
);

/** The icon for any device that is out of reach, not only for lamps. */
export const BulbError = picture(() => [line(circle(25, 25, 20)), ...place([line(WifiOff)], 13, 13)], SIZE);
