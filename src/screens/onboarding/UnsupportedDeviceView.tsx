import { useTranslation } from 'react-i18next';
import { Image, View } from 'react-native';
import { returnDevice } from '#/core/appConfig/returnDevice';
import { TovraPetDownloadLink } from '#/core/helpLinks';
import { getAppPicture } from '#/icons/appPictures';
import { openAddress } from '#/platform/links';
import { Button } from '#/ui/Button';
import { Label } from '#/ui/Label';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

/** Refers the user to the maker's separate app for pet devices. */
export function UnsupportedDeviceView({ context, send }: StepProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { deviceName, uri } = returnDevice(context.device.product_id);
  return (
    <StepLayout
      headline={t('onboarding:unsupported_device_headline_tovra_pet')}
      paragraph={t('onboarding:unsupported_device_paragraph_tovra_pet')}
    >
      <Paragraph
        center
        text={t('onboarding:unsupported_device_instruction_tovra_pet')}
        style={styles.instruction}
      />
      <View style={styles.device}>
        <Image source={getAppPicture(uri)} resizeMode="contain" style={styles.picture} />
        <Label text={deviceName} />
        <Label secondary text="Tovra-Pet" />
      </View>
      <Button
        text={t('onboarding:download_tovra_pet')}
        onPress={() => void openAddress(TovraPetDownloadLink)}
        containerStyle={styles.download}
        textColor
      />
      <Button text={t('onboarding:search_again')} onPress={() => send({ type: 'NEXT' })} />
    </StepLayout>
  );
}

const sheet = createThemedStyles(({ card, size }) => ({
  instruction: { fontFamily: Fonts.label.fontFamily, fontWeight: 'bold' },
  device: { alignItems: 'center', gap: size.s },
  picture: { width: 140, height: 140 },
  download: { backgroundColor: card, borderColor: card },
}));
