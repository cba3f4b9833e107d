import { createThemedStyles } from '#/ui/theme/createThemedStyles';
import { TILE_GAP } from '#/ui/tileSpacing';

/** The layout of a light's controls, which is the same on all screens. */
export const lampDualThemedStyles = createThemedStyles(({ background, size }) => ({
  widgetContainer: { alignItems: 'stretch' },
  centerColorPicker: { alignItems: 'center' },
  brightnessContainer: { marginTop: size.xxl },
  presetContainer: { marginTop: size.xl, marginBottom: size.xxl },
  scenesContainer: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    // Two tiles are wider than the content of a card, so they extend into the card's margins.
    alignSelf: 'center',
    columnGap: TILE_GAP,
    marginTop: size.xl,
    marginBottom: 50,
  },
  /** The spinner over a group's controls while its lamps are changing. It doesn't block the controls. */
  activityIndicator: {
    position: 'absolute',
    top: -70,
    bottom: -20,
    left: 0,
    right: 0,
    backgroundColor: background,
    opacity: 0.2,
    pointerEvents: 'none',
  },
  switch: { alignSelf: 'flex-end', marginBottom: size.m },
}));
