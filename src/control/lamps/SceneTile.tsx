import { useTranslation } from 'react-i18next';
import { StyleSheet } from 'react-native';
import { hexToRgb } from '#/core/colors/colorTexts';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';
import { getState } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import { getAutoPlayState } from '#/devices/effects/effectsSlice';
import { EditIcon } from '#/icons';
import { AnimatedScaleAndRotateIcon } from '#/ui/AnimatedIcon';
import { EditEfectItemConstant } from '#/ui/motion';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { SoundBadge } from './SoundBadge';
import { isDarkFill, SquareTile, type SquareTileLook } from './SquareTile';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /** The effect to edit, and the device or group that plays it after a change. */
    [ModalRoute.EDIT_EFFECT]: { effectId: number; localDeviceId?: string; deviceGroupId?: string };
  }
}

interface SceneTileProps extends SquareTileLook {
  scene: Effect;
  onPress(scene: Effect): void | Promise<void>;
  /** Whether the scene can be edited while it is active. */
  editable?: boolean;
  /** Whether to show the button for the scene's sound. Editable tiles always show it. */
  isSoundIconActive?: boolean;
  localDeviceId?: string;
  deviceGroupId?: string;
}

export function SceneTile({
  scene,
  onPress,
  editable,
  isSoundIconActive,
  localDeviceId,
  deviceGroupId,
  ...look
}: SceneTileProps) {
  const openEditor = () =>
    navigate(ModalRoute.EDIT_EFFECT, { effectId: scene.id, localDeviceId, deviceGroupId });
  const press = async () => {
    await onPress(scene);
    if (editable) await updateSound(scene, look.isActive);
  };
  return (
    <SquareTile
      name={scene.label}
      colors={scene.colors}
      isDark={isDarkFill(scene.colors.map(hexToRgb))}
      onPress={press}
      {...look}
    >
      {(editable || isSoundIconActive) && scene.sound && (
        <SoundBadge sound={scene.sound} isActive={look.isActive} />
      )}
      {editable && look.isActive && hasScreen(ModalRoute.EDIT_EFFECT) && (
        <EditButton name={scene.label} commands={scene.commands} onPress={openEditor} />
      )}
    </SquareTile>
  );
}

/** Starts the scene's sound if automatic playback is on. If the scene has no sound, the current sound is paused. */
async function updateSound({ sound }: Effect, wasActive = false): Promise<void> {
  const isAutomatic = getAutoPlayState(getState());
  if (!isAutomatic && wasActive) return;
  if (sound && isAutomatic && !wasActive) await natureSoundPlayer.startPlayback(sound);
  if (!sound) await natureSoundPlayer.pausePlayback();
}

/** A button that turns once for each step of the scene while it is held. A step is a colour and a pause. */
function EditButton({ name, commands, onPress }: { name: string; commands: string; onPress(): void }) {
  const { t } = useTranslation();
  const [, { primary, button }] = useTheme(defaultStyleSheetFactory);
  return (
    <AnimatedScaleAndRotateIcon
      accessibilityLabel={t('spoken:edit_it', { name })}
      duration={((commands.split(';').length - 1) * EditEfectItemConstant) / 2}
      onPress={onPress}
      reach={8}
      pressableStyle={styles.edit}
    >
      <EditIcon backgroundColor={primary} iconColor={button.text} />
    </AnimatedScaleAndRotateIcon>
  );
}

const styles = StyleSheet.create({ edit: { position: 'absolute', top: 10, right: 10 } });
