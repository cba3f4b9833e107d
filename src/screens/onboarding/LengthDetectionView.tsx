/*
 * Starts the measurement, waits a fixed time and moves on. Nothing reads the result, so a strip
 * that doesn't answer delays the setup no longer than one that does.
 */
import { useTranslation } from 'react-i18next';
import { useDeviceStateSetter } from '#/control/useDeviceState';
import { sleep } from '#/core/time';
import { LENGTH_DETECTION_TRAIT_ID } from '#/devices/products/traitIds';
import { Button } from '#/ui/Button';
import { useUserTask } from '#/ui/useUserTask';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

const DETECTION_MS = 3000;
const options = { disableOnErrorDisconnection: true };

/** Lets a new LED strip measure its length. The setup continues even if that fails. */
export function LengthDetectionView({ context, send }: StepProps) {
  const { t } = useTranslation();
  const detect = useDeviceStateSetter<number>(context.device.unit_id, LENGTH_DETECTION_TRAIT_ID, options);
  const { run, isBusy } = useUserTask(async () => {
    // Not awaited, so the wait starts together with the command: NEXT follows about 3000 ms after
    // the press, not 3000 ms after the strip's reply. `isBusy` shows loading meanwhile.
    void detect(1);
    await sleep(DETECTION_MS);
    send({ type: 'NEXT' });
  });
  return (
    <StepLayout
      overline={t('length_detection:overline')}
      headline={t('length_detection:headline')}
      paragraph={t('length_detection:onboarding_paragraph')}
    >
      <Button text={t('common:next')} loading={isBusy} onPress={() => void run()} />
    </StepLayout>
  );
}
