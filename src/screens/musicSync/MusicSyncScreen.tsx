/*
 * Puts together the Music Sync screen: a modal frame with a back arrow and a settings button, and
 * inside it the card, the switch and the choices. The outer component handles the frame and the
 * way out, and the inner one the microphone validation and which parts are visible. The parts get
 * no props from here, so each finds its state by itself.
 */
import { StackActions, useNavigation } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { getIsMusicActiveEnabledAndSupported } from '#/devices/effects/musicSyncSlice';
import { useMusicSyncMicrophoneValidation } from '#/effects/musicSync/useMusicSyncMicrophoneValidation';
import { Header } from '#/ui/Header';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { MusicSyncCard } from './MusicSyncCard';
import { MusicSyncColorSourceSelection } from './MusicSyncColorSourceSelection';
import { MusicSyncControl } from './MusicSyncControl';
import { MusicSyncDeviceListView } from './MusicSyncDeviceListView';
import { MusicSyncSensitivitySelection } from './MusicSyncSensitivitySelection';
import { useMusicSyncDeviceFilter } from './useMusicSyncDevices';

export function MusicSyncScreen() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const navigation = useNavigation();

  /** Goes back. If Music Sync is running, this also skips its welcome screen. */
  function leave() {
    // If there is no navigation state, the defaults give an empty list and index 0. The lookup at
    // -1 then finds nothing, and a single screen is popped.
    const { routes = [], index = 0 } = navigation.getState() ?? {};
    // In the stack Home, welcome, Music Sync the index is 2 and the route at 1 is the welcome
    // screen, so a running Music Sync pops 2 and ends at Home. If another screen is directly
    // below, or Music Sync isn't running, only 1 is popped. The store is read at the moment of the
    // press, so the answer is current.
    const isWelcomeDone =
      routes[index - 1]?.name === ModalRoute.WELCOME_MUSIC_SYNC &&
      getIsMusicActiveEnabledAndSupported(getState());
    navigation.dispatch(StackActions.pop(isWelcomeDone ? 2 : 1));
  }

  return (
    <ModalLayout
      headerConfig={{
        variant: 'leftAndRightElement',
        elements: {
          left: { type: 'standard', iconName: 'arrow', pressHandler: leave },
          right: {
            type: 'standard',
            iconName: 'settings',
            pressHandler: () => navigate(ModalRoute.MUSIC_SYNC_APP_ADVANCED_SETTINGS),
          },
        },
      }}
      screenBehavior={preDefinedScreenBehaviorCombinations.scroll}
      containerStyle={styles.frame}
    >
      <View style={styles.content}>
        <Header center overline={t('music_sync:overline')} headline={t('music_sync:headline')} />
        <View style={styles.panel}>
          <MusicSync />
        </View>
      </View>
    </ModalLayout>
  );
}

function MusicSync() {
  const [styles] = useTheme(sheet);
  const { isFeatureAvailable } = useMusicSyncDeviceFilter();
  // Called for its effect alone, for as long as this component is mounted. It stands before the
  // condition below, so it runs even when the choices are hidden.
  useMusicSyncMicrophoneValidation();
  return (
    <>
      <MusicSyncCard />
      <MusicSyncControl />
      {isFeatureAvailable && (
        <View style={styles.choices}>
          <MusicSyncColorSourceSelection />
          <MusicSyncSensitivitySelection />
          <MusicSyncDeviceListView />
        </View>
      )}
    </>
  );
}

/**
 * The content has the horizontal margin that the frame gives up, so text and controls keep their
 * distance from the edge.
 */
const sheet = createThemedStyles(({ size }) => ({
  // As wide as the screen. A narrower frame would cut off the glow around the card with the wave.
  frame: { marginHorizontal: 0 },
  content: { marginHorizontal: size.horizontal },
  panel: { width: '100%', minHeight: 350, gap: size.xl, paddingBottom: size.xl },
  choices: { gap: 20 },
}));
