/*
 * Renders the switch that starts and stops Music Sync. A press runs one task, which decides from
 * the store whether to stop, to start, or to ask for the microphone and then start. The task
 * doesn't set the switch: its checked state, icon and colour follow the active flag in the store.
 * Without Wi-Fi, an error icon replaces the microphone and the switch is disabled.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { logS } from '#/core/logging/log';
import { dispatch, getState } from '#/core/store/storeAccess';
import {
  getIsMusicActive,
  getIsMusicEnabled,
  getIsMusicSyncSupported,
  musicSyncActions,
} from '#/devices/effects/musicSyncSlice';
import { isConnectedToWifi } from '#/devices/wifiSlice';
import { useModifiedColorUpdater } from '#/effects/musicSync/AudioColorProvider';
import { startMusicSync } from '#/effects/musicSync/startMusicSync';
import { stopMusicSync } from '#/effects/musicSync/stopMusicSync';
import { BulbError, MicrophoneIconOff, MicrophoneIconOn } from '#/icons';
import { requestMicrophone } from '#/platform/microphone';
import { AlertType, useAlert } from '#/ui/alerts/AlertProvider';
import { Connecting } from '#/ui/Connecting';
import { Label } from '#/ui/Label';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useUserTask } from '#/ui/useUserTask';

export function MusicSyncControl() {
  const { t } = useTranslation();
  const [styles, { primary, button, disabled }] = useTheme(sheet);
  const isActive = useSelector(getIsMusicActive);
  const isEnabled = useSelector(getIsMusicEnabled);
  const isOnWifi = useSelector(isConnectedToWifi);
  const updateColor = useModifiedColorUpdater();
  const alert = useAlert();
  // The checks read the store when the task runs, not the values of the last render. While the
  // task is busy, the switch is disabled. A failed stop isn't caught in here, so the error goes on
  // to useUserTask.
  const { run, isBusy } = useUserTask(async () => {
    if (getIsMusicActive(getState())) return stopMusicSync();
    // If the microphone is refused, the task ends before either flag is set and before anything
    // starts.
    if (!getIsMusicSyncSupported(getState())) {
      if (!(await requestMicrophone())) return;
      // Once both flags are set, the task goes on to the start below, so a single press is enough
      // to grant access and begin.
      dispatch(musicSyncActions.setIsSupported(true));
      dispatch(musicSyncActions.setIsEnabled(true));
    }
    try {
      // The await is needed: without it, a start that fails later would get past the catch, and
      // the user would see no alert.
      await startMusicSync(updateColor);
    } catch (error) {
      logS('MusicSyncControl', 'The microphone could not be started', error);
      alert.show({
        title: t('music_sync:overline'),
        message: t('music_sync:not_available'),
        type: AlertType.ERROR,
      });
    }
  });
  // Applies only while the feature is enabled. If it's active but not enabled, the button still
  // gets the disabled colour.
  const background = isActive ? primary : button.background;
  const Microphone = isActive ? MicrophoneIconOn : MicrophoneIconOff;
  return (
    <View style={styles.row}>
      <Label text={t('music_sync:music_light_sync')} style={styles.name} />
      <Touchable
        accessibilityRole="switch"
        accessibilityLabel={t('music_sync:music_light_sync')}
        accessibilityHint={isOnWifi ? undefined : t('music_sync:no_wifi')}
        aria-checked={isActive}
        disabled={!isEnabled || isBusy || !isOnWifi}
        style={[styles.button, { backgroundColor: isEnabled ? background : disabled }]}
        onPress={run}
      >
        {isOnWifi ? (
          <Connecting borderWidth={2} color={isBusy ? disabled : 'transparent'} indeterminate={isBusy}>
            <Microphone iconColor={button.text} />
          </Connecting>
        ) : (
          <BulbError iconColor={disabled} />
        )}
      </Touchable>
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: size.l },
  name: { flexShrink: 1 },
  button: { width: 46, height: 46, alignItems: 'center', justifyContent: 'center', borderRadius: 23 },
}));
