import { createThemedStyles } from '#/ui/theme/createThemedStyles';
import { TILE_GAP } from '#/ui/tileSpacing';

/** How the controls of a light stand below one another, wherever a light is set. */
export const lampDualThemedStyles = createThemedStyles(({ background, size }) => ({
  widgetContainer: { alignItems: 'stretch' },
  centerColorPicker: { alignItems: 'center' },
  brightnessContainer: { marginTop: size.xxl },
  presetContainer: { marginTop: size.xl, marginBottom: size.xxl },
  scenesContainer: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    // Two tiles reach into the margins of a card.
    alignSelf: 'center',
    columnGap: TILE_GAP,
    marginTop: size.xl,
    marginBottom: 50,
  },
  /** Lies over a group's controls while its lamps still change; they can be used all the same. */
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
