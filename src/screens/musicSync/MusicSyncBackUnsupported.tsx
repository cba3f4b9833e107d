/*
 * Explains on the Music Sync card why there is no wave. It gathers the state of the lamps, the
 * Wi-Fi and the microphone, picks one message from them, and shows it with an optional title and
 * link.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { isAway } from '#/communication/connections/connection';
import { warnS } from '#/core/logging/log';
import { getIsMusicSyncSupported } from '#/devices/effects/musicSyncSlice';
import { isConnectedToWifi } from '#/devices/wifiSlice';
import { openAddress } from '#/platform/links';
import { lacksMicrophone } from '#/platform/microphone';
import { Label } from '#/ui/Label';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useMusicSyncLocalConnectionStatus } from './useMusicSyncDevices';

interface MusicSyncStatus {
  /**
   * Like `paragraph`, a translation key and not the text itself.
   */
  title?: string;
  paragraph: string;
  /** Translation key of the address that the highlighted words open. */
  addressKey?: string;
}

interface Conditions extends ReturnType<typeof useMusicSyncLocalConnectionStatus> {
  isOnWifi: boolean;
  isSupported: boolean;
  hasNoMicrophone: boolean;
}

/** Returns the texts for the first reason why Music Sync can't run. */
function getMusicSyncStatusConfig(conditions: Conditions): MusicSyncStatus {
  // The order of the checks matters, as only the first match is shown. Someone without a suitable
  // lamp and without Wi-Fi is told about the lamp, since Wi-Fi alone wouldn't help.
  const { isFeatureAvailable, isOnWifi, isSupported, hasNoMicrophone, connectionStatus, hasLocalConnected } =
    conditions;
  if (!isFeatureAvailable)
    return { paragraph: 'music_sync:music_sync_no_device_message', addressKey: 'common:shop_url' };
  if (!isOnWifi)
    return { title: 'music_sync:no_wifi', paragraph: 'music_sync:music_sync_no_wifi_connection' };
  // Lack of support has two messages: this one if there is no microphone at all, and the next one,
  // about permission, if there is.
  if (!isSupported && hasNoMicrophone) return { paragraph: 'music_sync:music_sync_is_not_supported' };
  if (!isSupported) {
    return {
      title: 'music_sync:no_microphone_permission',
      paragraph: 'music_sync:music_sync_no_audio_permissions',
    };
  }
  // Comes before the check for local lamps, so that a lost connection gets its own message instead
  // of the general one.
  if (isAway(connectionStatus)) {
    return {
      title: 'music_sync:music_sync_no_connection_title',
      paragraph: 'music_sync:music_sync_no_connection_message',
    };
  }
  if (!hasLocalConnected) {
    return {
      title: 'music_sync:music_sync_no_local_device_title',
      paragraph: 'music_sync:music_sync_no_local_device_message',
    };
  }
  // Reached if no reason applies, for example when MusicSyncCard shows this component only because
  // Music Sync isn't enabled.
  return { paragraph: 'music_sync:music_sync_enabled' };
}

export function MusicSyncBackUnsupported() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const [hasNoMicrophone, setHasNoMicrophone] = useState(false);
  // `void` keeps the effect from returning the promise, which React would take for a cleanup
  // function. Until the answer arrives, a microphone is assumed to exist.
  useEffect(() => void lacksMicrophone().then(setHasNoMicrophone), []);
  const { title, paragraph, addressKey } = getMusicSyncStatusConfig({
    ...useMusicSyncLocalConnectionStatus(),
    isOnWifi: useSelector(isConnectedToWifi),
    isSupported: useSelector(getIsMusicSyncSupported),
    hasNoMicrophone,
  });
  // Catches the error here, so that the press handler can ignore the promise without leaving a
  // rejection unhandled.
  const open = (address: string) =>
    openAddress(address).catch((error) => warnS('MusicSync', 'An address could not be opened', error));
  // The address is itself a translation, so it can differ by language. Without an address key, the
  // text gets no press handler.
  return (
    <View style={styles.status}>
      {title && <Label text={t(title)} style={styles.title} />}
      <SpanFormatter
        center
        data={t(paragraph)}
        wrapperStyle={styles.paragraph}
        onPress={addressKey ? () => void open(t(addressKey)) : undefined}
      />
    </View>
  );
}

const sheet = createThemedStyles(({ quiet, size }) => ({
  status: { gap: size.m, paddingHorizontal: size.xl, paddingVertical: size.l },
  title: { textAlign: 'center' },
  paragraph: { color: quiet },
}));
