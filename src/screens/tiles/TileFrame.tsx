import type { ReactNode } from 'react';
import { type StyleProp, useWindowDimensions, View, type ViewStyle } from 'react-native';
import { Label } from '#/ui/Label';
import { PressableBox } from '#/ui/PressableBox';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TILE_SPACING } from '#/ui/tileSpacing';

/** Tiles report their drawing under this tag; take it off the logger's muted ones to hunt needless redraws. */
export const RERENDER_TILE_TAG = 'RERENDER TILE DETECTOR';

/** What every tile is given by the widget that places it. */
export interface TileProps {
  onPress?(): void;
  onLongPress?(): void;
  isActive?: boolean;
}

interface TileFrameProps extends TileProps {
  /** What a screen reader calls the tile. */
  name: string;
  /** The text beside the picture, when it isn't the name. */
  label?: string;
  picture: ReactNode;
  /** Lines below the name. */
  children?: ReactNode;
  /** Stands at the right end and takes its own presses. */
  control?: ReactNode;
  /** Stands below the row: a `TileStrip`, or a strip with a look of its own. */
  strip?: ReactNode;
  /** Of the border while the tile isn't active; there is none without it. */
  borderColor?: string;
  /** Radii that differ from the theme's. */
  corners?: StyleProp<ViewStyle>;
}

/** A card as wide as the list that shows one device, group or room; a press opens its screen. */
export function TileFrame(props: TileFrameProps) {
  const { name, label = name, onPress, onLongPress, isActive, control, strip, corners } = props;
  const [styles, { accent }] = useTheme(sheet);
  const { width } = useWindowDimensions();
  const borderColor = isActive ? accent : props.borderColor;

  return (
    <View style={[styles.frame, { width: width - TILE_SPACING }]}>
      <PressableBox
        accessibilityLabel={name}
        accessibilityHint={name}
        disabled={!onPress && !onLongPress}
        onPress={() => onPress?.()}
        onLongPress={onLongPress && (() => onLongPress())}
        style={[styles.card, corners]}
      >
        <View style={styles.row}>
          <View style={[styles.picture, styles.untouchable]}>{props.picture}</View>
          <View style={[styles.description, styles.untouchable]}>
            <Label text={label} numberOfLines={1} />
            {props.children}
          </View>
          {control}
        </View>
        {strip}
        {borderColor && <View style={[styles.border, corners, styles.untouchable, { borderColor }]} />}
      </PressableBox>
    </View>
  );
}

interface TileStripProps {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** The strip below the row, which a brightness bar fills from edge to edge. */
export function TileStrip({ children, style }: TileStripProps) {
  const [styles] = useTheme(sheet);
  return <View style={[styles.strip, style]}>{children}</View>;
}

/** The same for what only tells something: a press on it opens the tile. */
export function TileInfoStrip({ children }: { children: ReactNode }) {
  const [styles] = useTheme(sheet);
  return <TileStrip style={styles.info}>{children}</TileStrip>;
}

const sheet = createThemedStyles(({ brightness, size }) => ({
  frame: { marginBottom: 12 },
  /** Lies over the card, so that it moves nothing when it comes and goes. */
  border: { position: 'absolute', inset: 0, borderWidth: 2, borderRadius: size.borderRadius },
  card: { flexDirection: 'column', padding: 0, overflow: 'hidden', borderRadius: size.borderRadius },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 66,
    paddingVertical: size.m,
    paddingHorizontal: 12,
    pointerEvents: 'box-none',
  },
  /** So wide that the names of all tiles stand below one another. */
  picture: { minWidth: 44, alignItems: 'center' },
  description: { flex: 1, marginHorizontal: size.m },
  untouchable: { pointerEvents: 'none' },
  strip: {
    height: 30,
    justifyContent: 'center',
    backgroundColor: brightness,
    pointerEvents: 'box-none',
  },
  info: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-start',
    gap: size.l,
    paddingLeft: size.l,
    pointerEvents: 'none',
  },
}));
