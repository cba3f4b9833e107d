/*
 * Explains how to reset the device and lets the user go on or open detailed help. Going on sends
 * NEXT, and also destroys the previous socket and resets the provisioner. The checkbox is
 * independent of that: it writes a setting to the store at once, whether or not the user
 * continues.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useDispatch, useSelector } from 'react-redux';
import { onboardingProvisioner } from '#/communication/setUp/onboardingProvisioner';
import { appActions, getSkipOnboardingNotice } from '#/core/appSlice';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { onboardingSocketManager } from '#/onboarding/onboardingSocketManager';
import { Button } from '#/ui/Button';
import { CheckBoxBaseComponent } from '#/ui/CheckBoxBaseComponent';
import { Label } from '#/ui/Label';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Illustration } from './Illustration';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

/** Asks the user to put the device into connection mode. Otherwise, it can't be found. */
export function FactoryResetView({ send }: StepProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const dispatch = useDispatch();
  // An unset value counts as unchecked. The checkbox therefore gets a real boolean, and a press
  // stores its opposite, so the first press stores true.
  const isSkipped = Boolean(useSelector(getSkipOnboardingNotice));
  const next = () => {
    send({ type: 'NEXT' });
    onboardingSocketManager.destroyPreviousSocket();
    onboardingProvisioner.reset();
  };
  // The Touchable surrounds both the box and its text, so a press on either toggles the setting.
  // It carries the role, the state and the label itself, so that a screen reader announces one
  // checkbox.
  return (
    <StepLayout headline={t('onboarding:reset_device')}>
      <SpanFormatter
        center
        data={t('onboarding:factory_reset_info')}
        onPress={() => navigate(ModalRoute.FACTORY_RESET_INFO)}
      />
      <Illustration name="ENJOY" />
      <Button text={t('common:next')} onPress={next} />
      <Touchable
        accessibilityRole="checkbox"
        accessibilityState={{ checked: isSkipped }}
        accessibilityLabel={t('onboarding:notice')}
        onPress={() => dispatch(appActions.setSkipOnboardingNotice(!isSkipped))}
      >
        <View style={styles.notice}>
          <CheckBoxBaseComponent isChecked={isSkipped} />
          <Label text={t('onboarding:notice')} style={styles.noticeText} />
        </View>
      </Touchable>
    </StepLayout>
  );
}

/**
 * `flexShrink` lets a long text wrap beside the box instead of running out of the row.
 */
const sheet = createThemedStyles(({ quiet, size }) => ({
  notice: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: size.m },
  noticeText: { flexShrink: 1, color: quiet },
}));
