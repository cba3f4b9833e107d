/*
 * Explains why the app needs the location and requests access when the user presses the button.
 */
import { useTranslation } from 'react-i18next';
import { requestLocationPermission } from '#/platform/location';
import { Button } from '#/ui/Button';
import { Paragraph } from '#/ui/Paragraph';
import { useUserTask } from '#/ui/useUserTask';
import { Illustration } from './Illustration';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

/** Asks for access to the location. Without it, the phone doesn't show the app any nearby networks or devices. */
export function LocationView({ send }: StepProps) {
  const { t } = useTranslation();
  const { run, isBusy } = useUserTask(async () => {
    // CHECK_AGAIN is sent only for 'granted'. After any other answer the step stays as it is, and
    // the button can be pressed again once the request has ended, because `isBusy` disables it
    // just for that time.
    if ((await requestLocationPermission(true)) === 'granted') send({ type: 'CHECK_AGAIN' });
  });
  return (
    <StepLayout
      overline={t('location:overline')}
      headline={t('location:headline')}
      paragraph={t('location:paragraph')}
    >
      <Paragraph center text={t('location:description')} />
      <Illustration name="MAP" />
      <Button text={t('location:btn')} loading={isBusy} disabled={isBusy} onPress={() => void run()} />
    </StepLayout>
  );
}
