import { type RouteProp, useFocusEffect, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { SceneTile } from '#/control/lamps/SceneTile';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { scenes } from '#/devices/effects/effectsSlice';
import { soundPlayer } from '#/platform/soundPlayer';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { TilePicker } from './TilePicker';

/** Lets the user choose one of the scenes that come with the app as a template for a new effect. */
export function ImportEffectScreen() {
  const { t } = useTranslation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.IMPORT_EFFECT>>();
  const { handleSelectScene, isAllDevicesRgb, someDevicesLedShield } = params;
  const family = isAllDevicesRgb ? 'rgb_cwww' : someDevicesLedShield ? 'rgb' : 'cwww';
  useFocusEffect(stopSoundsOnLeaving);
  return (
    <TilePicker
      header={{ overline: t('effect:import_effect'), headline: t('effect:select_effect') }}
      items={scenes.filter((scene) => scene[family])}
      selected={undefined}
      action={t('common:import')}
      onSelect={handleSelectScene}
    >
      {(scene, isActive, choose) => (
        <SceneTile key={scene.id} isSoundIconActive scene={scene} isActive={isActive} onPress={choose} />
      )}
    </TilePicker>
  );
}

/**
 * Returns a function that stops a sound that was started on this screen, because no other screen has a control for it.
 * Sounds that were already playing continue.
 */
function stopSoundsOnLeaving() {
  const { activeTrack } = soundPlayer.getState();
  return () => {
    if (soundPlayer.getState().activeTrack !== activeTrack) void natureSoundPlayer.stopPlayback();
  };
}
