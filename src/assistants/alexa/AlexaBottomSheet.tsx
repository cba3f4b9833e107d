import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { ScrollView, useWindowDimensions, View } from 'react-native';
import { TovraAlexa, UtilClose } from '#/icons';
import { BottomSheet } from '#/ui/BottomSheet';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { Paragraph } from '#/ui/Paragraph';
import { Touchable } from '#/ui/Touchable';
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
  /** What was confirmed is being done. */
  isBusy?: boolean;
}

export function AlexaBottomSheet(props: AlexaBottomSheetProps) {
  const { show, headline, headlineCenter = true, content, isBusy } = props;
  const { buttonSaveText, buttonCancelText, buttonCloseText } = props;
  const { t } = useTranslation();
  const [styles, { primary, button }] = useTheme(sheet);
  const { height } = useWindowDimensions();
  // While the sheet slides away it can still be pressed, and has its answer already.
  const handleHide = () => show && props.handleHide();
  const handleConfirm = () => show && props.handleConfirm();
  return (
    <BottomSheet isVisible={show} onClose={handleHide} label={headline} style={{ maxHeight: height }}>
      <Touchable accessibilityLabel={t('common:close')} reach={8} onPress={handleHide} style={styles.close}>
        <UtilClose size={32} iconColor={button.text} backgroundColor={primary} />
      </Touchable>
      <ScrollView showsVerticalScrollIndicator={false} style={styles.scroll}>
        <Header headline={headline} center={headlineCenter} />
        {content}
      </ScrollView>
      <View style={styles.buttons}>
        {buttonCloseText && <Button outline textColor text={buttonCloseText} onPress={handleHide} />}
        {buttonSaveText && <Button text={buttonSaveText} loading={isBusy} onPress={handleConfirm} />}
        {buttonCancelText && <Button outline textColor text={buttonCancelText} onPress={handleHide} />}
      </View>
    </BottomSheet>
  );
}

type ConnectionSheetProps = Pick<
  AlexaBottomSheetProps,
  'show' | 'handleHide' | 'handleConfirm' | 'headline' | 'isBusy'
> & { paragraph: string };

/** Asks before something happens to the link with Alexa. */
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
  close: { alignSelf: 'flex-end' },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { alignItems: 'center', gap: size.l },
  buttons: { alignItems: 'center', gap: size.l, marginVertical: size.xl },
}));
