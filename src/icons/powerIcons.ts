import { Power, WifiOff } from 'lucide';
import { type Mark, picture } from './drawing/Drawing';
import { OWN } from './drawing/ownColors';
import { circle } from './drawing/paths';
import { area, fill, line, type Paint, place } from './drawing/shapes';

const SIZE = 50;
const power = (paint: Paint) => place([line(Power, paint, 2.5)], 13, 12.5);
const face = (paint: Paint) => fill(circle(25, 25, 20), paint);
/** Some themes give buttons nearly the colour of their card. */
const rim = { ...line(circle(25, 25, 19.5), 'iconColor', 1), opacity: 0.2 };
/** What is on glows: a ring around the button tells it even where both states share one colour. */
const glow = (paint: Paint) => line(circle(25, 25, 23.5), paint);
const warning: Mark = { symbol: 'warning', paint: OWN.amber };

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

/** The light may have any colour, so the sign stands on a white face and the disc has a border. */
export const TurnOnSecondary = picture(
  () => [
    area(circle(25, 25, 23.5), 'selectedColor', OWN.slate, 1),
    fill(circle(25, 25, 16), OWN.paper),
    ...power(OWN.ink),
  ],
  SIZE,
);

/** Out of reach, whatever the device. */
export const BulbError = picture(() => [line(circle(25, 25, 20)), ...place([line(WifiOff)], 13, 13)], SIZE);
