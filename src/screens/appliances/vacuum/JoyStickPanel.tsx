/*
 * Steers a vacuum with a round pad of four arrows, by touch or by keyboard. `useHold` tracks which
 * quadrant is held and calls back at the start and the end: the start sends a direction, and the
 * end switches cleaning off and locks the pad for a moment. Touches are matched to a quadrant by
 * their position, whereas keys belong to the focused quadrant. Since the disc is drawn as a
 * rotated square of four tiles, the geometry, the order of the quadrants and the styles depend on
 * one another.
 */
import { type ComponentType, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { ConnectionStatus } from '#/communication/connections/connection';
import { StatusControl, WifiIconPosition } from '#/control/status/StatusControl';
import { useDeviceStateSetter } from '#/control/useDeviceState';
import { CleaningTraitId } from '#/devices/products/traitIds';
import { CleaningStatus, VacuumCleanerDirectionInfo as Direction } from '#/devices/vacuum';
import { JoyStickBack, JoyStickForward, JoyStickLeft, JoyStickRight } from '#/icons';
import type { IconProps } from '#/icons/IconProps';
import { useFocusRing } from '#/ui/focusRing';
import { handlesEveryDrag } from '#/ui/gestures';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useHold } from './useHold';
import { useVacuum } from './vacuumContext';

/**
 * Both the side of a quadrant and the radius of the disc, so it is also the offset of the centre
 * from the panel's edges.
 */
const QUADRANT_SIZE = 92;
const SIZE = 2 * QUADRANT_SIZE;
/** How long the vacuum takes to stop, in milliseconds. The joystick is disabled until then. */
const STOPPING_MS = 1000;

/**
 * The objects are created once for the module, so they can be compared by identity to find the
 * held one.
 */
interface Quadrant {
  /** The last part of the translation key. */
  name: string;
  /**
   * The value sent to the vacuum when a hold starts.
   */
  direction: number;
  Icon: ComponentType<IconProps>;
  /** The style that rounds the quadrant's outer corner. The corner is named as if the disc weren't rotated. */
  corner: object;
}

/**
 * For example, 'TopLeft' gives `{ borderTopLeftRadius: 92 }`. A radius as long as the side turns
 * the tile into a quarter of a circle.
 */
const roundCorner = (corner: string) => ({ [`border${corner}Radius`]: QUADRANT_SIZE });

/** The quadrants, row by row. The vacuum's "left" and "right" are those of a person facing it, so they are swapped. */
const quadrants: readonly Quadrant[] = [
  { name: 'forward', direction: Direction.FORWARD, Icon: JoyStickForward, corner: roundCorner('TopLeft') },
  { name: 'right', direction: Direction.TURN_LEFT, Icon: JoyStickRight, corner: roundCorner('TopRight') },
  { name: 'left', direction: Direction.TURN_RIGHT, Icon: JoyStickLeft, corner: roundCorner('BottomLeft') },
  { name: 'back', direction: Direction.BACK, Icon: JoyStickBack, corner: roundCorner('BottomRight') },
];

/** Returns the quadrant at a position. Since the disc is rotated by 45°, its quadrants meet along the diagonals. */
function getQuadrantAt(locationX: number, locationY: number): Quadrant | undefined {
  // Makes the position relative to the centre. It must be measured in the unrotated square, which
  // is why the touch handlers sit on the view around the disc.
  const [x, y] = [locationX - QUADRANT_SIZE, locationY - QUADRANT_SIZE];
  // The corners of the square lie outside the disc and belong to no quadrant.
  if (Math.hypot(x, y) > QUADRANT_SIZE) return undefined;
  // Relies on the order of `quadrants`, which is also the order in which the tiles wrap into two
  // rows.
  const [forward, right, left, back] = quadrants;
  // A touch at (150, 92) is 58 to the right of the centre and level with it, so it means right. At
  // (92, 20), it is 72 above the centre, which means forward. Points exactly on a diagonal count
  // as forward or back.
  if (Math.abs(x) > Math.abs(y)) return x > 0 ? right : left;
  return y < 0 ? forward : back;
}

export function JoyStickPanel({ productId }: { productId: string }) {
  const { t } = useTranslation();
  const [styles, { button, card, text }] = useTheme(JoyStickContainerStyles);
  const focusRing = useFocusRing();
  const { localDeviceId } = useVacuum();
  const setDirection = useDeviceStateSetter<number>(localDeviceId, '@core/traits/direction');
  const setCleaning = useDeviceStateSetter<CleaningStatus>(localDeviceId, CleaningTraitId);
  // Locks the pad in two ways: the quadrants lose their key handlers and focus, and a view on top
  // catches touches.
  const [isStopping, setIsStopping] = useState(false);
  // The cleanup cancels the timer if the panel disappears first. Another end of a hold within the
  // second doesn't prolong the lock, because the state is already true and the effect doesn't run
  // again.
  useEffect(() => {
    if (!isStopping) return;
    const timer = setTimeout(() => setIsStopping(false), STOPPING_MS);
    return () => clearTimeout(timer);
  }, [isStopping]);

  // `held` is one of the objects in `quadrants`, or empty when nothing is pressed. It shrinks the
  // disc and highlights the matching tile.
  const { held, touchHandlers, keyHandlers } = useHold<Quadrant>({
    partAt: getQuadrantAt,
    onStart: ({ direction }) => void setDirection(direction),
    onEnd() {
      // Stops the movement by switching cleaning off, as there is no direction for standing still.
      // The lock starts without waiting for the command to finish.
      void setCleaning(CleaningStatus.OFF);
      setIsStopping(true);
    },
  });

  return (
    <View style={styles.panel}>
      <View {...touchHandlers} style={[styles.panel, handlesEveryDrag]}>
        <View style={[styles.disc, held && styles.pressed]}>
          {quadrants.map((quadrant) => (
            <View
              key={quadrant.name}
              accessibilityRole="button"
              accessibilityLabel={t(`vacuum:commands:${quadrant.name}`)}
              aria-disabled={isStopping}
              focusable={!isStopping}
              {...(!isStopping && keyHandlers(quadrant))}
              style={[styles.quadrant, quadrant.corner, held === quadrant && styles.held, focusRing]}
            >
              <View style={styles.upright}>
                <quadrant.Icon iconColor={held === quadrant ? text : button.text} />
              </View>
            </View>
          ))}
        </View>
      </View>
      <StatusControl
        localDeviceId={localDeviceId}
        productId={productId}
        connectionStatus={ConnectionStatus.connected}
        // The header already shows the Wi-Fi strength. Its icon would push this button over an arrow of the joystick.
        wifiIconPosition={WifiIconPosition.NONE}
        style={styles.status}
      />
      {isStopping && (
        <View onStartShouldSetResponder={() => true} style={[styles.blocker, { backgroundColor: card }]} />
      )}
    </View>
  );
}

/**
 * A later `transform` replaces an earlier one entirely, so `pressed` has to repeat the rotation.
 * `upright` turns the icons back by the same angle. The blocker reaches beyond the panel of 184:
 * from -30 to 214 horizontally and from -8 to 192 vertically.
 */
export const JoyStickContainerStyles = createThemedStyles(({ primary, card }) => ({
  panel: { width: SIZE, height: SIZE },
  disc: {
    width: SIZE,
    height: SIZE,
    flexDirection: 'row',
    flexWrap: 'wrap',
    transform: [{ rotate: '45deg' }],
  },
  pressed: { transform: [{ rotate: '45deg' }, { scale: 0.95 }] },
  quadrant: {
    width: QUADRANT_SIZE,
    height: QUADRANT_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: primary,
  },
  held: { backgroundColor: card },
  upright: { transform: [{ rotate: '-45deg' }] },
  status: { position: 'absolute', top: 67, left: 67 },
  blocker: { position: 'absolute', top: -8, left: -30, width: 244, height: 200, opacity: 0.1 },
}));
