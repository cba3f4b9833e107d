/*
 * Lets the user change the network port that the app uses for Music Sync. The form starts with the
 * port from the store and checks it at once. Saving writes the new port back to the store and also
 * passes it to the audio stream.
 */
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { z } from 'zod';
import { dispatch } from '#/core/store/storeAccess';
import {
  audioStreamConfigSignal,
  getMusicSyncBroadcastPort,
  MUSIC_SYNC_DEFAULT_NETWORK_PORT,
  musicSyncActions,
} from '#/devices/effects/musicSyncSlice';
import { Dropdown } from '#/ui/Dropdown';
import { AppForm } from '#/ui/forms/AppForm';
import { AppFormInput } from '#/ui/forms/AppFormInput';
import { Header } from '#/ui/Header';
import { ListItem } from '#/ui/ListItem';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { portSchema } from './portSchema';

/** Sets the port to which the app sends the colours of the music. Each lamp's own port setting must match. */
export function MusicSyncAppDeviceAdvanceSettings() {
  const { t } = useTranslation();
  return (
    <ModalLayout headerConfig={backHeader} screenBehavior={preDefinedScreenBehaviorCombinations.inputOnly}>
      <Header
        overline={t('music_sync:overline')}
        headline={t('light_settings:music_sync_advanced_settings')}
      />
      <Dropdown header={t('setting:music_sync_network')}>
        <MusicSyncBroadcastPortForm />
      </Dropdown>
    </ModalLayout>
  );
}

function MusicSyncBroadcastPortForm() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const label = t('setting:music_sync_network_broadcast_port');
  // `||` replaces 0 as well as a missing port by the default, so the form doesn't start with
  // either of them.
  const port = useSelector(getMusicSyncBroadcastPort) || MUSIC_SYNC_DEFAULT_NETWORK_PORT;

  function handleSave(values: { port: string | number }) {
    // The input holds text, so "7000" has to become the number 7000 before it goes into the store.
    const broadcastPort = Number(values.port);
    // Two dispatches are needed: this one updates the port that the form reads from the store, and
    // the next one gives the same port to the audio stream. Leaving one out would let the two
    // differ.
    dispatch(musicSyncActions.updateNetworkState({ broadcastPort }));
    dispatch(audioStreamConfigSignal({ port: broadcastPort }));
  }

  // The port is passed as text, as the input edits text. Validating on mount checks the stored
  // port before the user has changed anything.
  return (
    <AppForm
      initialValues={{ port: String(port) }}
      validationSchema={z.object({
        port: portSchema(t('music_sync:music_sync_network_broadcast_port_required')),
      })}
      validateOnMount
      onSubmit={handleSave}
    >
      <ListItem
        label={label}
        style={styles.row}
        rightElement={
          <AppFormInput
            name="port"
            accessibilityLabel={label}
            placeholder=""
            keyboardType="number-pad"
            returnKeyType="done"
            submitOnEnter
            inputHeight={44}
            style={styles.field}
            inputStyle={styles.port}
            errorStyle={styles.error}
          />
        }
      />
    </AppForm>
  );
}

/**
 * The port and its error share alignment and padding, so that the message lines up with the number
 * at the right edge.
 */
const sheet = createThemedStyles(({ size }) => ({
  row: { minHeight: 80, paddingHorizontal: 0 },
  field: { width: 200 },
  port: { textAlign: 'right', paddingRight: size.m },
  error: { textAlign: 'right', paddingRight: size.m },
}));
