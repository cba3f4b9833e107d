/*
 * Shows the nature sounds as a grid of cards, plays a preview of the tapped one and hands the
 * selection to the caller on saving. The selection is local state until then, so leaving in
 * another way changes nothing for the caller. Playback belongs to a player that scenes share,
 * which is why this screen ends previews only. Saving stops the preview, reports the sound, and
 * then waits for its download before it closes the screen.
 */
import { type RouteProp, useFocusEffect, useNavigation, useRoute } from '@react-navigation/native';
import { useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { StyleSheet, View } from 'react-native';
import { useSelector } from 'react-redux';
import type { NatureSound } from '#/core/appConfig/AppConfig';
import { downloadMissingSound } from '#/core/appConfig/downloadMissingSound';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { getConfig } from '#/core/appSlice';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { PlayMode, soundPlayer } from '#/platform/soundPlayer';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { actionHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { ScrollView } from '#/ui/scroll/ScrollView';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { useTrackPlayer } from '#/ui/sounds/useTrackPlayer';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { SoundCard } from './SoundCard';

/**
 * Adds the parameters of this screen to the app-wide type, so that `navigate` and `useRoute` can
 * check them.
 */
declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.SELECT_SOUNDS]: {
      selectedSound?: NatureSound;
      /** Called with the selected sound, or without one if the user has deselected it. */
      handleAudioAction(sound?: NatureSound): void;
    };
  }
}

/** Lets the user select the nature sound of a light effect. */
export function SelectSoundScreen() {
  const { t } = useTranslation();
  const [, { accent }] = useTheme(defaultStyleSheetFactory);
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.SELECT_SOUNDS>>();
  // The parameter is just the starting value. Later taps change the state, not the route.
  const [selected, setSelected] = useState(params.selectedSound);
  const [isSaving, setIsSaving] = useState(false);
  const { activeTrack, startPreview, stopPreview } = useTrackPlayer();
  // The built-in sounds replace a missing list, but not an empty one.
  const sounds = useSelector(getConfig).natureSounds ?? natureSounds;
  // The callback is defined outside the component to keep its identity. A new function on each
  // render would make the hook clean up the old one and so stop the preview.
  useFocusEffect(endPreviewOnLeaving);

  const handleItemPress = useCallback(
    (sound: NatureSound): Promise<boolean> => {
      // If sound 3 is selected, a tap on 3 clears the selection and stops the preview, while a tap
      // on 5 selects 5 and starts its preview. The card uses the returned promise to show that
      // it's loading.
      const isChosen = sound.id === selected?.id;
      setSelected(isChosen ? undefined : sound);
      return isChosen ? stopPreview() : startPreview(sound);
    },
    [selected, startPreview, stopPreview],
  );

  // `save` captures the selection, so the header has to be rebuilt whenever `selected` changes.
  // Otherwise the button would save an older choice.
  const headerConfig = useMemo(() => {
    const save = async () => {
      // Not awaited, so that the caller gets the sound without delay.
      void stopPreview();
      params.handleAudioAction(selected);
      setIsSaving(true);
      // If the download fails, the app repeats it at the next start. Until then, the player streams the sound.
      if (selected) await downloadMissingSound(selected).catch(() => {});
      // Users who didn't want to wait are on another screen by now.
      if (navigation.isFocused()) navigation.goBack();
    };
    const button = <Button size="s" text={t('common:save')} loading={isSaving} onPress={save} />;
    return actionHeader('close', button);
  }, [t, selected, isSaving, params, navigation, stopPreview]);

  return (
    <ModalLayout headerConfig={headerConfig} screenBehavior={preDefinedScreenBehaviorCombinations.default}>
      <Header
        center
        overline={t('nature_sound:overline')}
        overlineStyle={{ color: accent }}
        headline={t('nature_sound:select_sound')}
      />
      <ScrollView>
        <View style={styles.grid}>
          {sounds.map((sound) => (
            <SoundCard
              key={sound.id}
              sound={sound}
              isSelected={sound.id === selected?.id}
              isPlaying={activeTrack?.id === String(sound.id)}
              onSelect={handleItemPress}
            />
          ))}
        </View>
      </ScrollView>
    </ModalLayout>
  );
}

/** Stops a preview when the user leaves the screen, but not the sound of a scene. */
const endPreviewOnLeaving = () => () => {
  // Reads the player at the moment of leaving, because a scene may have replaced the preview since
  // the screen was opened.
  if (soundPlayer.getState().activeTrack?.playMode === PlayMode.Preview) void natureSoundPlayer.stopPreview();
};

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 16 },
});
