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

/** The lists, and the one welcome screen, that have something to say while they are empty. */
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
  /** Absent where a list of points stands in its place. */
  text?: string;
  button: string;
  /** Absent for a button that can't be pressed. */
  opens?: RouteName;
}

const views: Record<Location, EmptyView> = {
  rooms: {
    picture: RoomEmptyView,
    text: 'search:notfound_room',
    button: 'room:add_room',
    opens: ModalRoute.ADD_ROOM,
  },
  devices: {
    picture: DeviceEmptyView,
    text: 'search:notfound_instruction',
    button: 'device:add_device',
    opens: ModalRoute.ONBOARDING,
  },
  groups: {
    picture: GroupEmptyView,
    text: 'search:notfound_group',
    button: 'menu:add_group',
    opens: ModalRoute.ADD_DEVICE_GROUP,
  },
  timers: {
    picture: TimerEmptyView,
    text: 'search:notfound_timer',
    button: 'menu:add_timer',
    opens: ModalRoute.ADD_TIMER,
  },
  routines: {
    picture: RoutineEmptyView,
    text: 'search:notfound_routine',
    button: 'menu:add_routine',
    opens: ModalRoute.ADD_ROUTINE,
  },
  automations: {
    picture: AutomationEmptyView,
    text: 'search:notfound_automation',
    button: 'menu:add_automation',
    opens: ModalRoute.ADD_AUTOMATION,
  },
  musicSyncSupported: {
    picture: MusicSyncEmptyView,
    button: 'music_sync:party_hard',
    opens: ModalRoute.MUSIC_SYNC,
  },
  musicSyncNotSupported: {
    text: 'music_sync:music_sync_is_not_supported',
    button: 'music_sync:party_hard',
  },
};

interface EmptyListViewProps {
  location: Location;
  /** What pulling the list down does. */
  onRefresh?: () => void;
}

/**
 * Stands in place of an empty list: what the list is for, and the way to its first entry. While the
 * app does not know yet what the home holds, it says so instead.
 */
export function EmptyListView({ location, onRefresh }: EmptyListViewProps) {
  const [styles, { text, card }] = useTheme(sheet);
  const status = useSelector(getHomeStatus);
  return (
    // Sideways, or in large texts, an invitation is taller than the screen.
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
        <Invitation location={location} />
      ) : (
        <Waiting status={status} />
      )}
    </ScrollView>
  );
}

function Waiting({ status }: { status: 'loading' | 'unreachable' }) {
  const { t } = useTranslation();
  const [styles, { accent }] = useTheme(sheet);
  return (
    <View style={styles.view} role="status">
      <ActivityIndicator size="large" color={accent} />
      <Paragraph center text={t(`home:${status}`)} />
    </View>
  );
}

function Invitation({ location }: { location: Location }) {
  const { t } = useTranslation();
  const [styles, colors] = useTheme(sheet);
  const { picture: Picture, text, button, opens } = views[location];
  return (
    <View style={styles.view}>
      <View style={styles.picture}>{Picture && <Picture {...pictureColors(colors)} />}</View>
      {text ? <Paragraph center text={t(text)} /> : <MusicSyncWelcomeExplanation />}
      {(!opens || hasScreen(opens)) && (
        <Button text={t(button)} disabled={!opens} onPress={() => opens && navigate(opens)} />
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
  // In some skins the background itself is transparent.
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
