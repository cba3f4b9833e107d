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

const QUADRANT = 92;
const SIZE = 2 * QUADRANT;
/** The vacuum needs a moment to stand still. */
const REST_MS = 1000;

interface Way {
  /** Of its text. */
  name: string;
  direction: number;
  Icon: ComponentType<IconProps>;
  /** The corner of the disc that its quadrant rounds, before the disc is turned. */
  corner: object;
}

const round = (corner: string) => ({ [`border${corner}Radius`]: QUADRANT });

/** Row by row. The vacuum takes "left" and "right" as seen by somebody who faces it. */
const ways: readonly Way[] = [
  { name: 'forward', direction: Direction.FORWARD, Icon: JoyStickForward, corner: round('TopLeft') },
  { name: 'right', direction: Direction.TURN_LEFT, Icon: JoyStickRight, corner: round('TopRight') },
  { name: 'left', direction: Direction.TURN_RIGHT, Icon: JoyStickLeft, corner: round('BottomLeft') },
  { name: 'back', direction: Direction.BACK, Icon: JoyStickBack, corner: round('BottomRight') },
];

/** The disc is turned, so its quadrants meet along the diagonals of what the user sees. */
function wayAt(locationX: number, locationY: number): Way | undefined {
  const [x, y] = [locationX - QUADRANT, locationY - QUADRANT];
  if (Math.hypot(x, y) > QUADRANT) return undefined;
  const [forward, right, left, back] = ways;
  if (Math.abs(x) > Math.abs(y)) return x > 0 ? right : left;
  return y < 0 ? forward : back;
}

/** Steers the vacuum for as long as a direction is held. */
export function JoyStickPanel({ productId }: { productId: string }) {
  const { t } = useTranslation();
  const [styles, { button, card, text }] = useTheme(JoyStickContainerStyles);
  const focusRing = useFocusRing();
  const { localDeviceId } = useVacuum();
  const setDirection = useDeviceStateSetter<number>(localDeviceId, '@core/traits/direction');
  const setCleaning = useDeviceStateSetter<CleaningStatus>(localDeviceId, CleaningTraitId);
  const [isResting, setIsResting] = useState(false);
  useEffect(() => {
    if (!isResting) return;
    const timer = setTimeout(() => setIsResting(false), REST_MS);
    return () => clearTimeout(timer);
  }, [isResting]);

  const { held, touchHandlers, keyHandlers } = useHold<Way>({
    partAt: wayAt,
    onStart: ({ direction }) => void setDirection(direction),
    onEnd() {
      void setCleaning(CleaningStatus.OFF);
      setIsResting(true);
    },
  });

  return (
    <View style={styles.panel}>
      <View {...touchHandlers} style={[styles.panel, handlesEveryDrag]}>
        <View style={[styles.disc, held && styles.pressed]}>
          {ways.map((way) => (
            <View
              key={way.name}
              accessibilityRole="button"
              accessibilityLabel={t(`vacuum:commands:${way.name}`)}
              aria-disabled={isResting}
              focusable={!isResting}
              {...(!isResting && keyHandlers(way))}
              style={[styles.quadrant, way.corner, held === way && styles.held, focusRing]}
            >
              <View style={styles.upright}>
                <way.Icon iconColor={held === way ? text : button.text} />
              </View>
            </View>
          ))}
        </View>
      </View>
      <StatusControl
        localDeviceId={localDeviceId}
        productId={productId}
        connectionStatus={ConnectionStatus.connected}
        // The header shows it; here it would push the button onto an arrow.
        wifiIconPosition={WifiIconPosition.NONE}
        style={styles.status}
      />
      {isResting && (
        <View onStartShouldSetResponder={() => true} style={[styles.rest, { backgroundColor: card }]} />
      )}
    </View>
  );
}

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
    width: QUADRANT,
    height: QUADRANT,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: primary,
  },
  held: { backgroundColor: card },
  upright: { transform: [{ rotate: '-45deg' }] },
  status: { position: 'absolute', top: 67, left: 67 },
  rest: { position: 'absolute', top: -8, left: -30, width: 244, height: 200, opacity: 0.1 },
}));
