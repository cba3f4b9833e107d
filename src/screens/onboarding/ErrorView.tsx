import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { TovraFaqLink } from '#/core/helpLinks';
import { ErrorCodes } from '#/devices/errorCodes';
import type { OnboardingEvents } from '#/onboarding/onboardingEvents';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import { openAddress } from '#/platform/links';
import { Button } from '#/ui/Button';
import { Link } from '#/ui/Link';
import { Paragraph } from '#/ui/Paragraph';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { getErrorMessage } from './errorTexts';
import { Illustration } from './Illustration';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

/** So that a press meant for the step before does not start the next attempt. */
const REST_MS = 1000;

const retries: Partial<Record<OnboardingSteps, OnboardingEvents>> = {
  ERROR_WIFI_CONNECTION: { type: 'CHECK_AGAIN' },
  ERROR_DEVICE_CONNECTION: { type: 'RETRY_DEVICE_CONNECTION' },
};

export function ErrorView({ step, context, send }: StepProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const [isReady, setIsReady] = useState(false);
  useEffect(() => {
    const rest = setTimeout(() => setIsReady(true), REST_MS);
    return () => clearTimeout(rest);
  }, []);
  const errorCode = context.error?.errorCode;
  // Their text announces the list below it.
  const hasOptions = errorCode === ErrorCodes.AP_CONNECTION || errorCode === ErrorCodes.WIFI_CONFIGURATION;
  const text = t(getErrorMessage(errorCode));
  return (
    <StepLayout
      headline={t('common:error_title')}
      paragraph={hasOptions ? <Paragraph text={text} style={styles.announcement} /> : text}
    >
      {hasOptions ? <APConnectionErrorContent /> : <Illustration name="NO_DEVICE" />}
      <Button
        text={t('onboarding:try_again')}
        loading={!isReady}
        disabled={!isReady}
        onPress={() => send(retries[step] ?? { type: 'RETRY' })}
      />
      {errorCode !== ErrorCodes.UPDATE_FIRMWARE && <HelpLink />}
    </StepLayout>
  );
}

export function HelpLink() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <Link
      text={t('onboarding:help')}
      onPress={() => void openAddress(TovraFaqLink)}
      containerStyle={styles.centred}
    />
  );
}

function APConnectionErrorContent() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const options = t('onboarding:error_connecting_access_point_instructions').split('#');
  return (
    <View style={styles.options}>
      {options.map((option) => (
        <View key={option} style={styles.option}>
          <Paragraph text="●" />
          <SpanFormatter data={option} wrapperStyle={styles.optionText} />
        </View>
      ))}
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  announcement: { marginTop: 10, marginLeft: size.s },
  centred: { alignSelf: 'center' },
  options: { gap: size.l },
  option: { flexDirection: 'row', gap: size.m, marginLeft: size.s },
  optionText: { flex: 1 },
}));
