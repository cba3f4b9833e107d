import { createThemedStyles } from '#/ui/theme/createThemedStyles';
import { TILE_SPACING } from '#/ui/tileSpacing';

/** How the controls of a light stand below one another, wherever a light is set. */
export const lampDualThemedStyles = createThemedStyles(({ background, size }) => ({
  widgetContainer: { alignItems: 'stretch' },
  centerColorPicker: { alignItems: 'center' },
  brightnessContainer: { marginTop: size.xxl },
  presetContainer: { marginTop: size.xl, marginBottom: size.xxl },
  /** Two tiles in a row, as `getSquareSide` measures them for a device's screen. */
  scenesContainer: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    columnGap: 18,
    marginTop: size.xl,
    marginBottom: 50,
    marginHorizontal: (64 - TILE_SPACING) / 2,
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
