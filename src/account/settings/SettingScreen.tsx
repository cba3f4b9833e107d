import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { getProfile } from '#/core/account/accountSlice';
import { appActions, getIsAdmin, getSkipOnboardingNotice } from '#/core/appSlice';
import { SUPPORT_EMAIL, TovraFaqLink, TovraSupportLink } from '#/core/helpLinks';
import type { AppScreens } from '#/core/navigation/navigation';
import { AdminRoute, ProfileRoute, SettingRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { getDeviceList } from '#/devices/devicesSlice';
import { effectActions, getAutoPlayState } from '#/devices/effects/effectsSlice';
import { isLight } from '#/devices/products/productConfigs/localConfigs';
import { useUpdateQueueLength } from '#/firmware/updateQueueStore';
import { ArrowRight } from '#/icons';
import { openAddress } from '#/platform/links';
import { Header } from '#/ui/Header';
import { Label } from '#/ui/Label';
import type { ListItemProps } from '#/ui/ListItem';
import type { HeaderConfig } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { Paragraph } from '#/ui/Paragraph';
import { RowCard } from '#/ui/RowCard';
import { Toggle } from '#/ui/Toggle';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TextLink } from '../TextLink';
import { AdminEntry } from './AdminEntry';

const blankHeader: HeaderConfig = { variant: 'blankHeader' };
const open = (address: string) => void openAddress(address).catch(() => {}); // users see that nothing opens

export function SettingScreen() {
  const { t } = useTranslation();
  const [styles, { text }] = useTheme(sheet);
  const { navigate } = useNavigation<NavigationProp<AppScreens>>();
  const { firstName = '', lastName = '', email } = useSelector(getProfile);
  const hasLamp = useSelector(getDeviceList).some(isLight);
  const autoPlay = useSelector(getAutoPlayState);
  const skipNotice = useSelector(getSkipOnboardingNotice);
  const isAdmin = useSelector(getIsAdmin);
  const waitingUpdates = useUpdateQueueLength();

  const account: ListItemProps = {
    label: email ? `${firstName} ${lastName}`.trim() : t('setting:account_not_registered'),
    subLabel: email,
    hint: undefined,
    rightElement: <ArrowRight iconColor={text} />,
    onPress: () => navigate(ProfileRoute.PROFIL),
  };
  const sound: ListItemProps = {
    label: t('nature_sound:auto_play'),
    labelNumberOfLines: 2,
    rightElement: (
      <Toggle value={autoPlay} onChange={(value) => dispatch(effectActions.setAutoPlayState(value))} />
    ),
  };
  const skin: ListItemProps = {
    label: t('setting:skin'),
    onPress: () => navigate(SettingRoute.DARK_MODE),
  };
  const updates: ListItemProps = {
    label: t('setting:updates'),
    icon: waitingUpdates > 0 && <View style={styles.dot} />,
    rightElement: String(waitingUpdates),
    onPress: () => navigate(SettingRoute.UPDATES),
  };
  const notice: ListItemProps = {
    label: t('setting:skip_onboarding_notice'),
    labelNumberOfLines: 2,
    rightElement: (
      <Toggle value={skipNotice} onChange={(value) => dispatch(appActions.setSkipOnboardingNotice(value))} />
    ),
  };
  const sections: [title: string, rows: ListItemProps[]][] = [
    ['setting:app_account', [account]],
    ['common:general', hasLamp ? [sound, skin] : [skin]],
    ['setting:device_onboarding', [updates, notice]],
    [
      'setting:voice_assistant',
      [
        { label: t('setting:alexa_headline'), onPress: () => navigate(SettingRoute.ALEXA, {}) },
        {
          label: t('setting:google_headline'),
          labelNumberOfLines: 2,
          onPress: () => navigate(SettingRoute.GOOGLE_ASSISTANT),
        },
      ],
    ],
    [
      'setting:legal_contact',
      [
        { label: t('setting:about'), onPress: () => navigate(SettingRoute.ABOUT) },
        { label: t('setting:help_contact_support'), onPress: () => open(TovraSupportLink) },
        { label: 'FAQ', onPress: () => open(TovraFaqLink) },
        ...(isAdmin ? [{ label: 'Admin', onPress: () => navigate(AdminRoute.ADMIN) }] : []),
      ],
    ],
  ];

  return (
    <ScreenLayout headerConfig={blankHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header headline={t('setting:overline')} />
      {sections.map(([title, rows]) => (
        <View key={title} style={styles.section}>
          <Label secondary accessibilityRole="header" text={t(title)} style={styles.title} />
          <RowCard rows={rows.map((row) => ({ hint: row.label, ...row }))} />
        </View>
      ))}
      <View style={styles.support}>
        {/* Removes the spaces that follow line breaks in this text. */}
        <Paragraph center text={t('setting:support_need_text').replace(/\n\s+/g, '\n')} />
        <TextLink text={SUPPORT_EMAIL.toUpperCase()} onPress={() => open(TovraSupportLink)} />
      </View>
      <AdminEntry />
    </ScreenLayout>
  );
}

const sheet = createThemedStyles(({ quiet, error, size }) => ({
  section: { marginBottom: size.xl, gap: size.m },
  title: { color: quiet, marginLeft: size.l },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: error },
  support: { alignItems: 'center', gap: size.m, marginVertical: size.l },
}));
