import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { navigate } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { useUpdateQueueLength, useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { UtilClose } from '#/icons';
import { Label } from '#/ui/Label';
import { Paragraph } from '#/ui/Paragraph';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';

/** Reminds the user of firmware updates for new devices. */
export function UpdateReminder() {
  const { t } = useTranslation();
  const [styles, { primary, button }] = useTheme(sheet);
  const hasUpdates = useUpdateQueueLength() > 0;
  const { isUpdateReminderVisible, updateReminderDeviceIds, setIsUpdateReminderVisible } =
    useUpdateQueueStore();
  if (!isUpdateReminderVisible || !hasUpdates || updateReminderDeviceIds.length === 0) return null;
  return (
    <View style={styles.banner}>
      <Touchable style={styles.texts} onPress={() => navigate(RoomRoute.UPDATE_REMINDER)}>
        <Label text={t('update:available')} style={styles.text} />
        <Paragraph text={t('update:reminder')} style={[styles.text, Fonts.subLabel]} />
      </Touchable>
      <Touchable
        reach={10}
        accessibilityLabel={t('common:close')}
        onPress={() => setIsUpdateReminderVisible(false)}
      >
        <UtilClose backgroundColor={primary} iconColor={button.text} />
      </Touchable>
    </View>
  );
}

const sheet = createThemedStyles(({ primary, button, size }) => ({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    marginBottom: 12,
    padding: size.l,
    gap: size.l,
    borderRadius: size.borderRadius,
    backgroundColor: primary,
  },
  texts: { flex: 1, borderRadius: size.m },
  text: { color: button.text },
}));
