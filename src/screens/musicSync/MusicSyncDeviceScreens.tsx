/*
 * Shows one and the same settings view in two frames, an ordinary screen and a modal. Each
 * component takes the device from the parameters of its route and hands it to the view. The types
 * of these parameters are declared here too, and both frames share one layout.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import type { AppScreens } from '#/core/navigation/navigation';
import { DeviceSettingsRoute, ModalRoute } from '#/core/navigation/routes';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { backHeader, type HeaderConfig } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { MusicSyncAdvanceSettingsView } from './MusicSyncAdvanceSettingsView';

const { MUSIC_SYNC_ADVANCE_SETTINGS } = DeviceSettingsRoute;
const { MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT } = ModalRoute;

/**
 * Merges two entries into the parameter types of the navigation module. The names differ: the
 * first route carries its device as "entity", the second as "device". Whoever opens a route has to
 * pass the matching name, as the list of synced devices does with "device".
 */
declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [MUSIC_SYNC_ADVANCE_SETTINGS]: { entity: DeviceRecord };
    [MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT]: { device: DeviceRecord };
  }
}

/**
 * Here, satisfies checks the header against its type but keeps the more exact type of the value.
 */
const layout = {
  headerConfig: backHeader satisfies HeaderConfig,
  screenBehavior: preDefinedScreenBehaviorCombinations.inputOnly,
};

/** A device's Music Sync settings, opened from its other settings. */
export function MusicSyncDeviceAdvanceSettings() {
  const { params } = useRoute<RouteProp<AppScreens, typeof MUSIC_SYNC_ADVANCE_SETTINGS>>();
  return (
    <ScreenLayout {...layout}>
      <MusicSyncAdvanceSettingsView device={params.entity} />
    </ScreenLayout>
  );
}

/** A device's Music Sync settings, opened from the Music Sync screen. */
export function MusicSyncDeviceAdvanceSettingsShortcutScreen() {
  const { params } = useRoute<RouteProp<AppScreens, typeof MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT>>();
  return (
    <ModalLayout {...layout}>
      <MusicSyncAdvanceSettingsView device={params.device} />
    </ModalLayout>
  );
}
