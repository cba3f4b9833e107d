/*
 * Shows why a step of the setup failed and what the user can do about it. The error code selects
 * the text and decides between an illustration and a list of options, and also whether there is a
 * link to help. The callbacks decide the rest: without `onSkip` the main button retries, and
 * without `onInfo` the help link opens the FAQ.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { TovraFaqLink } from '#/core/helpLinks';
import { ErrorCodes } from '#/devices/errorCodes';
import { openAddress } from '#/platform/links';
import { Button } from '#/ui/Button';
import { Link } from '#/ui/Link';
import { Paragraph } from '#/ui/Paragraph';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { getErrorMessage } from './errorTexts';
import { Illustration } from './Illustration';
import { StepLayout } from './StepLayout';

/** How long the main button is disabled at first, in milliseconds, in case a press was meant for the previous step. */
const BUTTON_DELAY_MS = 1000;

interface ErrorViewProps {
  /**
   * May be undefined. The view then shows the illustration and the help link, and leaves the
   * choice of text to `getErrorMessage`.
   */
  errorCode: ErrorCodes | undefined;
  onRetry(): void;
  /** Skips the step. If set, the main button skips, and a link below it retries. */
  onSkip?(): void;
  /** Shows help. By default, opens the maker's FAQ. */
  onInfo?(): void;
}

export function ErrorView({ errorCode, onRetry, onSkip, onInfo }: ErrorViewProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const [isReady, setIsReady] = useState(false);
  // Runs once per mount, so a new error code in the same view doesn't disable the button again.
  // The cleanup stops the timer if the view closes within the first second.
  useEffect(() => {
    const timer = setTimeout(() => setIsReady(true), BUTTON_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  // These two errors have texts that introduce a list of options.
  const hasOptions = errorCode === ErrorCodes.AP_CONNECTION || errorCode === ErrorCodes.WIFI_CONFIGURATION;
  const text = t(getErrorMessage(errorCode));
  return (
    <StepLayout
      headline={t('common:error_title')}
      paragraph={hasOptions ? <Paragraph text={text} style={styles.announcement} /> : text}
    >
      {hasOptions ? <APConnectionErrorContent /> : <Illustration name="NO_DEVICE" />}
      <Button
        text={t(onSkip ? 'onboarding:skip' : 'onboarding:try_again')}
        loading={!isReady}
        disabled={!isReady}
        onPress={onSkip ?? onRetry}
      />
      {onSkip && <Link text={t('onboarding:try_again')} onPress={onRetry} containerStyle={styles.centred} />}
      {errorCode !== ErrorCodes.UPDATE_FIRMWARE && <HelpLink onPress={onInfo} />}
    </StepLayout>
  );
}

const openFaq = () => void openAddress(TovraFaqLink);

/**
 * The default also applies when `onPress` is passed as undefined, which is how ErrorView hands on
 * a missing `onInfo`.
 */
export function HelpLink({ onPress = openFaq }: { onPress?(): void }) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return <Link text={t('onboarding:help')} onPress={onPress} containerStyle={styles.centred} />;
}

function APConnectionErrorContent() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  // The translation holds all options in one string, separated by '#': "a#b#c" gives three
  // bullets, and a text without '#' gives one. Each option is also its React key, so no two may be
  // equal.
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
