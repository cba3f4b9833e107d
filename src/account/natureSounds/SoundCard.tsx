/*
 * Draws one square card of the sound list, with a picture, a title and, once selected, a round
 * button for the preview. A tap on the card goes to the parent, which changes the selection, while
 * the button controls the player directly. Both pass their promise through `whileLoading`, so the
 * button shows a spinner in either case. `useSelectionAnimation` turns changes of `isSelected`
 * into the movement of the bar and the title.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ActivityIndicator, Animated, Easing, Image, useWindowDimensions, View } from 'react-native';
import type { NatureSound } from '#/core/appConfig/AppConfig';
import { PauseSound, PlaySound } from '#/icons';
import { readFontScale } from '#/platform/fontScale';
import { getFittingFontSize } from '#/ui/headlineSize';
import { useNativeDriver } from '#/ui/motion';
import { getSoundTitle } from '#/ui/sounds/natureSoundPlayer';
import { useTrackPlayer } from '#/ui/sounds/useTrackPlayer';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';

interface SoundCardProps {
  sound: NatureSound;
  isSelected: boolean;
  /** Whether this is the player's current sound, playing or paused. */
  isPlaying: boolean;
  /**
   * Called on every tap, even if the card is selected already. The parent decides whether this
   * selects or deselects. The card counts as loading until the promise resolves.
   */
  onSelect(sound: NatureSound): Promise<boolean>;
}

const { fontSize: defaultTitleSize = 16 } = Fonts.label;

/** The selected card has a button that plays the sound again or stops it. */
export function SoundCard({ sound, isSelected, isPlaying, onSelect }: SoundCardProps) {
  const { t } = useTranslation();
  const [styles, { button, primary, size }, { isDark }] = useTheme(sheet);
  // Two cards fit in a row. On a window 390 wide, each side is 165, and two cards with the grid's
  // gap of 16 take 346, which leaves 44 for the margins.
  const side = useWindowDimensions().width / 2 - 30;
  const { startPreview, stopPreview } = useTrackPlayer();
  const { barPosition, barOpacity, titleScale } = useSelectionAnimation(isSelected, side / 4);
  const [isLoading, setIsLoading] = useState(false);
  const title = getSoundTitle(sound);
  // The system enlarges text by the font scale, so the title is measured against a smaller width.
  // At a scale of 1.5, a space of 150 holds a title that is 100 wide without scaling.
  const maxTitleWidth = (side - 2 * size.m) / readFontScale();
  // Falls back to the normal picture if the theme is light or the sound has no dark one.
  const picture = (isDark && sound.thumbnailURLDark) || sound.thumbnailURL;

  // The operation has already started when it's passed in. After a tap on an unselected card, the
  // button appears with the spinner and gets its icon when the preview has started.
  const whileLoading = async (operation: Promise<boolean>) => {
    setIsLoading(true);
    await operation;
    setIsLoading(false);
  };

  return (
    <View style={[styles.card, { width: side, height: side }]}>
      {/* This area is behind the play button, not around it, because controls must not contain other controls. */}
      <Touchable
        accessibilityLabel={title}
        selected={isSelected}
        onPress={() => whileLoading(onSelect(sound))}
        style={styles.pressArea}
      >
        {picture ? <Image source={{ uri: picture }} style={styles.picture} /> : null}
        <Animated.View
          style={[
            styles.bar,
            { height: side / 4, opacity: barOpacity, transform: [{ translateY: barPosition }] },
          ]}
        />
        <Animated.Text
          numberOfLines={1}
          style={[
            styles.title,
            isSelected && styles.selectedTitle,
            {
              bottom: side * 0.07,
              fontSize: getFittingFontSize(title, maxTitleWidth, defaultTitleSize),
              transform: [{ scale: titleScale }],
            },
          ]}
        >
          {title}
        </Animated.Text>
      </Touchable>
      {isSelected && (
        <Touchable
          accessibilityLabel={t(isPlaying ? 'spoken:pause' : 'spoken:play')}
          busy={isLoading}
          onPress={() => whileLoading(isPlaying ? stopPreview() : startPreview(sound))}
          reach={4}
          style={styles.control}
        >
          {isLoading ? (
            <ActivityIndicator color={button.text} />
          ) : isPlaying ? (
            <PauseSound iconColor={button.text} backgroundColor={primary} />
          ) : (
            <PlaySound iconColor={button.text} backgroundColor={primary} />
          )}
        </Touchable>
      )}
    </View>
  );
}

/** Animates a selection: the bar slides up while the title grows for a moment. Deselecting isn't animated. */
function useSelectionAnimation(isSelected: boolean, barHeight: number) {
  // A card that is selected from the start shows its bar at once. Refs keep the animated values
  // across renders, so a render doesn't interrupt the movement.
  const bar = useRef(new Animated.Value(isSelected ? 1 : 0)).current;
  const title = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    const easing = Easing.inOut(Easing.ease);
    // Only opacity and transforms are animated, since the native driver doesn't support layout
    // properties such as height.
    const move = (value: Animated.Value, toValue: number, duration: number) =>
      Animated.timing(value, { toValue, duration, easing, useNativeDriver });
    // Resets both values at once, so the next selection starts from the beginning.
    if (!isSelected) {
      bar.setValue(0);
      title.setValue(0);
      return;
    }
    // The bar takes 300 ms. The title grows and shrinks for 200 ms each, so it settles 100 ms
    // after the bar.
    const selection = Animated.parallel([
      move(bar, 1, 300),
      Animated.sequence([move(title, 1, 200), move(title, 0, 200)]),
    ]);
    selection.start();
    // Runs before the effect handles a deselection, so a running animation can't overwrite the
    // reset values, and also when the card is unmounted.
    return () => selection.stop();
  }, [isSelected, bar, title]);
  // One value drives both the opacity and the position of the bar. With a height of 40, the bar is
  // 40 below its place and invisible at 0, 20 below and half opaque at 0.5, and in place at 1. The
  // ranges are rebuilt on each render, so a new height applies without restarting the animation.
  return {
    barOpacity: bar,
    barPosition: bar.interpolate({ inputRange: [0, 1], outputRange: [barHeight, 0] }),
    titleScale: title.interpolate({ inputRange: [0, 1], outputRange: [1, 1.1] }),
  };
}

/**
 * `overflow: 'hidden'` clips the bar while it's still below the card's edge, and keeps the picture
 * within the rounded corners.
 */
const sheet = createThemedStyles(({ card, text, black, primary, size }) => ({
  card: { backgroundColor: card, borderRadius: size.borderRadius, overflow: 'hidden' },
  pressArea: { position: 'absolute', inset: 0, borderRadius: size.borderRadius },
  picture: { position: 'absolute', inset: 0, opacity: 0.7 },
  bar: { position: 'absolute', left: 0, right: 0, bottom: 0, backgroundColor: primary },
  title: {
    ...Fonts.label,
    position: 'absolute',
    left: size.m,
    right: size.m,
    textAlign: 'center',
    color: text,
    opacity: 0.9,
  },
  selectedTitle: { color: black, opacity: 1 },
  control: {
    position: 'absolute',
    top: size.m,
    right: size.m,
    width: 40,
    height: 40,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: primary,
  },
}));
