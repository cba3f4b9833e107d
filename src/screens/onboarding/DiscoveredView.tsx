/*
 * Presents the device that was found, with its picture, its name in the app's language and its
 * model name, and sends NEXT when the user presses the button. `returnDevice` turns the product id
 * into the names and the picture. The start of the model name then decides the picture's tint and
 * shape, and the icon.
 */
import { useTranslation } from 'react-i18next';
import { Image, View } from 'react-native';
import { returnDevice } from '#/core/appConfig/returnDevice';
import { AirPuvraConnected, BulbIcon, LiftMyGlowDiscoveryIcon, VacuumIcon, WaterFountainIcon } from '#/icons';
import { getAppPicture } from '#/icons/appPictures';
import { Box } from '#/ui/Box';
import { Button } from '#/ui/Button';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

export function DiscoveredView({ step, context, send }: StepProps) {
  const { t, i18n } = useTranslation();
  const [styles, { text }] = useTheme(sheet);
  const { product_id } = context.device;
  const { deviceName, discoveryName, uri } = returnDevice(product_id);
  // The app's language must equal a key of `discoveryName`, or the first label gets undefined. The
  // picture is 120 wide, so an aspect ratio of 0.8 makes it 150 high, and 0.5 makes it 240 high.
  // This view also serves the step FORGET_FORMER_DEVICE, in which the button shows loading.
  return (
    <StepLayout headline={t('search:found_subtitle')} paragraph={t('search:found_device_text')}>
      <Image
        source={getAppPicture(uri)}
        resizeMode="contain"
        tintColor={deviceName.startsWith('LiftMyGLOW') ? text : undefined} // the logo itself is black
        style={[styles.picture, { aspectRatio: deviceName.startsWith('TR-DRINU') ? 0.8 : 0.5 }]}
      />
      <Box style={styles.box}>
        <ModelIcon deviceName={deviceName} productId={product_id} />
        <View style={styles.names}>
          <Label text={new Map(Object.entries(discoveryName)).get(i18n.language)} />
          <Label secondary text={deviceName} />
        </View>
      </Box>
      <Button
        text={t('onboarding:connect_device')}
        loading={step === 'FORGET_FORMER_DEVICE'}
        onPress={() => send({ type: 'NEXT' })}
      />
    </StepLayout>
  );
}

/**
 * Compares prefixes, including their case, so that all variants of a model share an icon. No
 * prefix is the start of another, so the order of the checks doesn't matter. A name that matches
 * none gets the bulb, which also receives the product id.
 */
function ModelIcon({ deviceName, productId }: { deviceName: string; productId: string }) {
  const [, { text }] = useTheme(sheet);
  if (deviceName.startsWith('TR-ZR2')) return <VacuumIcon iconColor={text} />;
  if (deviceName.startsWith('LiftMyGLOW')) return <LiftMyGlowDiscoveryIcon iconColor={text} />;
  if (deviceName.startsWith('TR-PQ3')) return <AirPuvraConnected textColor={text} disabledColor={text} />;
  if (deviceName.startsWith('TR-DRINU')) return <WaterFountainIcon iconColor={text} />;
  return <BulbIcon productId={productId} iconColor={text} />;
}

const sheet = createThemedStyles(({ size }) => ({
  picture: { alignSelf: 'center', width: 120 },
  box: { alignItems: 'center', gap: size.l },
  names: { flex: 1, gap: size.s },
}));
