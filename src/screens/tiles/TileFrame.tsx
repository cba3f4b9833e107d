import type { ReactNode } from 'react';
import { type StyleProp, useWindowDimensions, View, type ViewStyle } from 'react-native';
import { Label } from '#/ui/Label';
import { PressableBox } from '#/ui/PressableBox';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TILE_SPACING } from '#/ui/tileSpacing';

/** Tiles log every render with this tag. To look for unnecessary renders, remove it from the logger's muted tags. */
export const RERENDER_TILE_TAG = 'RERENDER TILE DETECTOR';

export interface TileProps {
  onPress?(): void;
  onLongPress?(): void;
  isActive?: boolean;
}

interface TileFrameProps extends TileProps {
  /** The name for screen readers. */
  name: string;
  /** The text next to the picture. By default, the name. */
  label?: string;
  picture: ReactNode;
  /** Lines below the name. */
  children?: ReactNode;
  /** Shown at the right end. It handles its own presses. */
  control?: ReactNode;
  /** Shown at the bottom of the tile: a `TileStrip`, or a custom strip. */
  strip?: ReactNode;
  /** The colour of the border while the tile isn't active. Without it, there is no border. */
  borderColor?: string;
  /** Radii that replace those of the theme. */
  corners?: StyleProp<ViewStyle>;
}

/** A card for one device, group or room, as wide as the list. Pressing it opens the screen of the entity. */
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

/** The strip at the bottom of a tile. A brightness bar fills it from edge to edge. */
export function TileStrip({ children, style }: TileStripProps) {
  const [styles] = useTheme(sheet);
  return <View style={[styles.strip, style]}>{children}</View>;
}

/** A strip that only shows information. Presses on it open the tile's screen. */
export function TileInfoStrip({ children }: { children: ReactNode }) {
  const [styles] = useTheme(sheet);
  return <TileStrip style={styles.info}>{children}</TileStrip>;
}

const sheet = createThemedStyles(({ brightness, size }) => ({
  frame: { marginBottom: 12 },
  /** Drawn on top of the card, so that nothing moves when the border appears or disappears. */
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
  /** Wide enough for every picture, so that the names of all tiles are aligned. */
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
