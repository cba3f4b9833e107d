/*
 * Shows a headline, a picture and a button that displays loading and has no press handler, because
 * the user can only wait here. The current step chooses the headline, and the product family
 * chooses the picture.
 */
import { useTranslation } from 'react-i18next';
import { AIR_PUVRA_CONNECTING } from '#/animations';
import { AnimationView } from '#/animations/AnimationView';
import { getIdentTypeByProductId } from '#/devices/products/productFamily';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import { Button } from '#/ui/Button';
import { Illustration } from './Illustration';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

/**
 * In these steps the headline is about reconnecting, and in other steps about connecting the
 * device: 'SAVE_DEVICE' gives 'reconnect_subtitle'. The annotation makes the compiler reject a
 * misspelt step.
 */
const reconnectingSteps: readonly OnboardingSteps[] = [
  'SEND_DATA',
  'SAVE_DEVICE',
  'DISABLE_FORCE_WIFI_USAGE',
  'CHECK_NETWORK_STATE',
];

/** Shown while the device joins the home network. */
export function ConnectView({ step, context }: StepProps) {
  const { t } = useTranslation();
  const family = getIdentTypeByProductId(context.device.product_id);
  const headline = reconnectingSteps.includes(step) ? 'reconnect_subtitle' : 'device_connect_subtitle';
  return (
    <StepLayout headline={t(`onboarding:${headline}`)} paragraph={t('pairing:connect_text')}>
      {family === 'airpurifier' ? (
        <AnimationView software source={AIR_PUVRA_CONNECTING} style={{ alignSelf: 'center' }} />
      ) : (
        <Illustration name={family === 'zr2' ? 'CONNECT_VACUUM' : 'CONNECT'} />
      )}
      <Button text={t('onboarding:connect_device')} loading />
    </StepLayout>
  );
}
