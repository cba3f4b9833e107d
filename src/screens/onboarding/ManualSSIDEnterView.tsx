/*
 * A small form with one field that hands the typed name to its caller and then leaves the screen.
 * It stores nothing itself: `handleSsidChange` decides what happens to the name.
 */
import { useNavigation } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { z } from 'zod';
import { AppForm } from '#/ui/forms/AppForm';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { PlainInput } from '#/ui/forms/PlainInput';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/** Lets the user type the name of a hidden network, below the list of networks. */
export function ManualSSIDEnterView({ handleSsidChange }: { handleSsidChange(ssid: string): void }) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const navigation = useNavigation();
  // Built while rendering, because its message must be in the current language. The key `ssid` has
  // to be the same here, in the initial values and in the input's `name`, or the form would
  // validate and submit another field.
  const schema = z.object({ ssid: z.string(t('pairing:credentials_manual_ssid:required')) });
  return (
    <AppForm
      initialValues={{ ssid: '' }}
      validationSchema={schema}
      onSubmit={({ ssid }) => {
        // The caller gets the name first, while this screen is still open; going back comes after
        // that.
        handleSsidChange(ssid);
        navigation.goBack();
      }}
    >
      <View style={styles.form}>
        <Paragraph center text={t('pairing:credentials_manual_ssid:title')} />
        <PlainInput
          name="ssid"
          placeholder={t('pairing:credentials_manual_ssid:placeholder')}
          maxLength={31}
          submitOnEnter
        />
        <AppSubmitButton size="m" text={t('pairing:credentials_manual_ssid:select')} />
      </View>
    </AppForm>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  form: { gap: size.l, marginVertical: size.xl },
}));
