/*
 * Builds the icon components for devices by combining shared line drawings on the 40-unit grid
 * with an optional status mark. Shapes name their colours by prop, and `Drawing` looks these names
 * up at each render, so callers must pass the colours that an icon uses. `device` computes its
 * shapes once and reuses them, whereas `lampPicture` computes them at each render because they
 * depend on the product.
 */
import { Drawing, type Mark, picture } from './drawing/Drawing';
import { DEVICE_GRID, fountain, lamp, purifier, shield, vacuum } from './drawing/deviceShapes';
import { FIXED_COLORS } from './drawing/fixedColors';
import { circle } from './drawing/paths';
import { area, fill, line, type Paint, place, type Shape } from './drawing/shapes';
import type { IconProps } from './IconProps';
import { lampShapeOf } from './iconIds';

interface LampProps extends IconProps {
  productId?: string;
}

const update = (paint: Paint): Mark => ({ symbol: 'update', paint });
const offline: Mark = { symbol: 'offline', paint: 'iconColor' };

const device = (draw: () => readonly Shape[], mark?: Mark) => picture(draw, DEVICE_GRID, DEVICE_GRID, mark);

function lampPicture(mark?: Mark) {
  // `productId` is taken out here so that it isn't passed on to the canvas. An unknown or missing
  // id gives the E27 bulb.
  return ({ productId, ...props }: LampProps) => {
    const shapes = lamp(lampShapeOf(productId), 'iconColor', 'selectedColor');
    return <Drawing picture={{ shapes, width: DEVICE_GRID, height: DEVICE_GRID, mark }} {...props} />;
  };
}

export const Bulb = lampPicture();
export const BulbUpdate = lampPicture(update('iconColor'));
export const BulbNoConnection = lampPicture(offline);
/**
 * Shows the E27 bulb for any product, because no `productId` is read here.
 */
export const E27NoConnection = device(() => lamp('e27'), offline);

/** The empty ring is for the number of lamps in the room. */
export const RoomBulb = device(() => [
  ...place(lamp('e27', 'iconColor', 'selectedColor'), -5, -2, 0.95),
  line(circle(33, 32.5, 6)),
]);

export const DeviceHub = device(() => [
  line('M20 20L9 9M20 20L31 9M20 20L9 31M20 20L31 31'),
  fill(circle(20, 20, 6)),
  ...[
    [8, 8],
    [32, 8],
    [8, 32],
    [32, 32],
  ].map(([x, y]) => fill(circle(x!, y!, 4))),
]);

export const AirPuvraConnected = device(() => purifier('textColor', 'selectedColor'));
export const AirPuvraConnectedUpdate = device(
  () => purifier('textColor', 'selectedColor'),
  update('textColor'),
);
export const AirPuvraLedNoConnection = device(() => purifier(), offline);

/** The play symbol stands for a vacuum that is cleaning. */
const vacuumWithPlay = (paint: Paint) => vacuum(paint, [area('M17 16.5l8 5-8 5Z', 'primaryColor', paint)]);
const vacuumWithPause = (paint: Paint) => vacuum(paint, [line('M17.5 17.5v8M22.5 17.5v8', paint)]);

export const VacuumPlay = device(() => vacuumWithPlay('iconColor'));
export const VacuumPause = device(() => vacuumWithPause('iconColor'));
/**
 * With an update mark, the outline and the mark take `textColor` instead of the `iconColor` of the
 * plain version.
 */
export const VacuumUpdatePlay = device(() => vacuumWithPlay('textColor'), update('textColor'));
export const VacuumUpdatePause = device(() => vacuumWithPause('textColor'), update('textColor'));
export const VacuumNoConnection = device(() => vacuum(), offline);

export const VacuumIcon = device(() => vacuum());
export const LiftMyGloWIcon = device(() => shield());
export const LiftMyGlowDiscoveryIcon = device(() => [
  ...shield(),
  line('M20 3v3M12 1.5l1.2 2.8M28 1.5l-1.2 2.8'),
]);
export const WaterFountainIcon = device(() => fountain());

export const LampHelpCenterIcon = device(() => lamp('e27'));
export const LedBandixHelpCenterIcon = device(() => lamp('strip'));
export const VacuumCleanerHelpCenterIcon = device(() => vacuum());
export const AirPuvraHelpCenterIcon = device(() => purifier());

/**
 * The shield shrinks from 40 to 20 units and starts at 10, which centres it. `place` doubles its
 * line width to 4 before the scale of 0.5 halves it, so it is drawn 2 thick like the arrow.
 */
export const LedShieldFactoryReset = device(() => [
  ...place(shield(FIXED_COLORS.blue), 10, 10, 0.5),
  line('M6 5v8h8M6.5 13A15.5 15.5 0 1 1 4.5 20', FIXED_COLORS.slate),
]);
