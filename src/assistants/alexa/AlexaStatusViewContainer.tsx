import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { Button } from '#/ui/Button';
import { Paragraph } from '#/ui/Paragraph';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { openAlexaDownloadPage } from '../assistantApps';
import type { AlexaLinkingStatus } from './AlexaLinkingStatus';
import { useAlexaState } from './AlexaState';

/** Frames what the screen says in one status. */
export function AlexaStatusViewContainer({ children }: { children: ReactNode }) {
  const [styles] = useTheme(sheet);
  return <View style={styles.container}>{children}</View>;
}

interface OutcomeProps {
  text: string;
  isFailure?: boolean;
  /** Small capitals, above what there is to say. */
  isTitle?: boolean;
}

export function Outcome({ text, isFailure, isTitle }: OutcomeProps) {
  const [styles] = useTheme(sheet);
  const style = [styles.outcome, isTitle && styles.title, isFailure && styles.failure];
  return <Paragraph center text={text} style={style} />;
}

/** A button that leads to another status. */
export function GoTo({ text, status }: { text: string; status: AlexaLinkingStatus }) {
  const { setAlexaLinkingStatus } = useAlexaState();
  return <Button text={text} onPress={() => setAlexaLinkingStatus(status)} />;
}

/** What a linked user can do now; the phone itself needs Alexa's app for it. */
export function LinkedAbilities() {
  const { t } = useTranslation();
  const { isAlexaAppInstalled } = useAlexaState();
  if (isAlexaAppInstalled) return <Paragraph text={t('setting:alexa_paragraph_linked')} />;
  return (
    <>
      <SpanFormatter data={t('setting:alexa_linked_but_alexa_app_not_installed')} />
      <Button
        text={t('setting:download_alexa')}
        onPress={() => void openAlexaDownloadPage().catch(() => {}) /* nothing opens, and that shows */}
      />
    </>
  );
}

const sheet = createThemedStyles(({ green, red, size }) => ({
  container: { gap: size.l },
  outcome: { color: green },
  title: { ...Fonts.overline, textTransform: 'uppercase' },
  failure: { color: red },
}));
