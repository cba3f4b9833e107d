import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { TovraAlexa } from '#/icons';
import { BottomSheet } from '#/ui/BottomSheet';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface AlexaBottomSheetProps {
  show: boolean;
  handleHide(): void;
  handleConfirm(): void;
  headline: string;
  headlineCenter?: boolean;
  content: ReactNode;
  buttonSaveText?: string;
  buttonCancelText?: string;
  buttonCloseText?: string;
  /** Whether the confirmed action is still running. */
  isBusy?: boolean;
}

export function AlexaBottomSheet(props: AlexaBottomSheetProps) {
  const { show, headline, headlineCenter = true, content, isBusy } = props;
  const { buttonSaveText, buttonCancelText, buttonCloseText } = props;
  // Ignores presses while the sheet slides away, because it already has an answer.
  const handleHide = () => show && props.handleHide();
  const handleConfirm = () => show && props.handleConfirm();
  return (
    <BottomSheet
      isVisible={show}
      onClose={handleHide}
      label={headline}
      buttons={
        <>
          {buttonCloseText && <Button outline textColor text={buttonCloseText} onPress={handleHide} />}
          {buttonSaveText && <Button text={buttonSaveText} loading={isBusy} onPress={handleConfirm} />}
          {buttonCancelText && <Button outline textColor text={buttonCancelText} onPress={handleHide} />}
        </>
      }
    >
      <Header headline={headline} center={headlineCenter} />
      {content}
    </BottomSheet>
  );
}

type ConnectionSheetProps = Pick<
  AlexaBottomSheetProps,
  'show' | 'handleHide' | 'handleConfirm' | 'headline' | 'isBusy'
> & { paragraph: string };

/** Asks for confirmation before the account is linked with Alexa or unlinked. */
export function AlexaConnectionBottomSheet({ paragraph, ...rest }: ConnectionSheetProps) {
  const { t } = useTranslation();
  const [styles, { primary, text }] = useTheme(sheet);
  return (
    <AlexaBottomSheet
      {...rest}
      buttonSaveText={t('common:confirm')}
      buttonCancelText={t('common:cancel')}
      content={
        <View style={styles.content}>
          <TovraAlexa width={120} height={60} primaryColor={primary} textColor={text} />
          <Paragraph center text={paragraph} />
        </View>
      }
    />
  );
}

const sheet = createThemedStyles(({ size }) => ({
  content: { alignItems: 'center', gap: size.l },
}));
