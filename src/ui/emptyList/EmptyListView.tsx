import type { ComponentType } from 'react';
import { useTranslation } from 'react-i18next';
import { ActivityIndicator, RefreshControl, ScrollView, View } from 'react-native';
import { useSelector } from 'react-redux';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';
import type { ThemeColors } from '#/core/themes/themes';
import { getHomeStatus } from '#/devices/homeSlice';
import {
  AutomationEmptyView,
  DeviceEmptyView,
  GroupEmptyView,
  type IconProps,
  MusicSyncEmptyView,
  RoomEmptyView,
  RoutineEmptyView,
  TimerEmptyView,
} from '#/icons';
import { Button } from '../Button';
import { Paragraph } from '../Paragraph';
import { createThemedStyles, useTheme } from '../theme/createThemedStyles';
import { MusicSyncWelcomeExplanation } from './MusicSyncWelcomeExplanation';

/** The places that show an empty view: empty lists, and the welcome screen of Music Sync. */
export const Location = {
  rooms: 'rooms',
  devices: 'devices',
  groups: 'groups',
  timers: 'timers',
  routines: 'routines',
  automations: 'automations',
  musicSyncSupported: 'musicSyncSupported',
  musicSyncNotSupported: 'musicSyncNotSupported',
} as const;
export type Location = (typeof Location)[keyof typeof Location];

interface EmptyView {
  picture?: ComponentType<IconProps>;
  /** Missing if a list of bullet points is shown instead. */
  text?: string;
  button: string;
  /** The button is disabled if this is missing. */
  buttonTarget?: RouteName;
}

const views: Record<Location, EmptyView> = {
  rooms: {
    picture: RoomEmptyView,
    text: 'search:notfound_room',
    button: 'room:add_room',
    buttonTarget: ModalRoute.ADD_ROOM,
  },
  devices: {
    picture: DeviceEmptyView,
    text: 'search:notfound_instruction',
    button: 'device:add_device',
    buttonTarget: ModalRoute.ONBOARDING,
  },
  groups: {
    picture: GroupEmptyView,
    text: 'search:notfound_group',
    button: 'menu:add_group',
    buttonTarget: ModalRoute.ADD_DEVICE_GROUP,
  },
  timers: {
    picture: TimerEmptyView,
    text: 'search:notfound_timer',
    button: 'menu:add_timer',
    buttonTarget: ModalRoute.ADD_TIMER,
  },
  routines: {
    picture: RoutineEmptyView,
    text: 'search:notfound_routine',
    button: 'menu:add_routine',
    buttonTarget: ModalRoute.ADD_ROUTINE,
  },
  automations: {
    picture: AutomationEmptyView,
    text: 'search:notfound_automation',
    button: 'menu:add_automation',
    buttonTarget: ModalRoute.ADD_AUTOMATION,
  },
  musicSyncSupported: {
    picture: MusicSyncEmptyView,
    button: 'music_sync:party_hard',
    buttonTarget: ModalRoute.MUSIC_SYNC,
  },
  musicSyncNotSupported: {
    text: 'music_sync:music_sync_is_not_supported',
    button: 'music_sync:party_hard',
  },
};

interface EmptyListViewProps {
  location: Location;
  onRefresh?: () => void;
}

/**
 * Replaces an empty list. It explains what the list is for, and has a button for adding the first entry. Before the
 * home's data has loaded, it shows the loading status instead.
 */
export function EmptyListView({ location, onRefresh }: EmptyListViewProps) {
  const [styles, { text, card }] = useTheme(sheet);
  const status = useSelector(getHomeStatus);
  return (
    // The content can be taller than the screen if the phone is held sideways, or if texts are large.
    <ScrollView
      contentContainerStyle={styles.content}
      refreshControl={
        onRefresh && (
          <RefreshControl
            refreshing={false}
            onRefresh={onRefresh}
            tintColor={text}
            progressBackgroundColor={card}
          />
        )
      }
    >
      {status === 'known' || !views[location].text ? (
        <EmptyListContent location={location} />
      ) : (
        <LoadingStatus status={status} />
      )}
    </ScrollView>
  );
}

function LoadingStatus({ status }: { status: 'loading' | 'unreachable' }) {
  const { t } = useTranslation();
  const [styles, { accent }] = useTheme(sheet);
  return (
    <View style={styles.view} role="status">
      <ActivityIndicator size="large" color={accent} />
      <Paragraph center text={t(`home:${status}`)} />
    </View>
  );
}

function EmptyListContent({ location }: { location: Location }) {
  const { t } = useTranslation();
  const [styles, colors] = useTheme(sheet);
  const { picture: Picture, text, button, buttonTarget } = views[location];
  return (
    <View style={styles.view}>
      <View style={styles.picture}>{Picture && <Picture {...pictureColors(colors)} />}</View>
      {text ? <Paragraph center text={t(text)} /> : <MusicSyncWelcomeExplanation />}
      {(!buttonTarget || hasScreen(buttonTarget)) && (
        <Button
          text={t(button)}
          disabled={!buttonTarget}
          onPress={() => buttonTarget && navigate(buttonTarget)}
        />
      )}
    </View>
  );
}

const pictureColors = (colors: ThemeColors): IconProps => ({
  iconColor: colors.text,
  textColor: colors.text,
  primaryColor: colors.primary,
  cardColor: colors.card,
  illustratorColor: colors.illustrator,
  whiteColor: colors.white,
  // Not `background`, which is transparent in some themes.
  backgroundColor: colors.backgroundSecondary,
  iconLineColor: colors.icon.line,
});

const sheet = createThemedStyles(({ size }) => ({
  content: { flexGrow: 1 },
  view: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: size.xl,
    paddingHorizontal: size.xxl,
    paddingBottom: size.xxl,
  },
  picture: { height: 170, justifyContent: 'center' },
}));
