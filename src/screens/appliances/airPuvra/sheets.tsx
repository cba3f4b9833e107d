import { useTranslation } from 'react-i18next';
import { Image } from 'react-native';
import { AIR_PUVRA_FREE } from '#/animations';
import { openAddress } from '#/platform/links';
import { BottomSheet } from '#/ui/BottomSheet';
import { Button } from '#/ui/Button';
import { Label } from '#/ui/Label';
import { Link } from '#/ui/Link';
import { Paragraph } from '#/ui/Paragraph';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { registerSheet, type SheetProps } from '#/ui/sheets/sheets';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';

interface GuidePayload {
  onApproval?(): void;
}

declare module '#/ui/sheets/sheets' {
  interface SheetPayloads {
    air_puvra_operation_guide: GuidePayload | undefined;
    loyalty_program: undefined;
  }
}

/** Shows the notes for the first use. Closing the sheet in any way marks them as read. */
export function AirPuvraOperationGuideActionSheet({
  payload,
  onClose,
  ...sheet
}: SheetProps<GuidePayload | undefined>) {
  const { t } = useTranslation();
  const [styles] = useTheme(styleSheet);
  const title = t('common:note', { exclamation: '' });
  const approve = () => {
    onClose();
    payload?.onApproval?.();
  };
  return (
    <BottomSheet
      {...sheet}
      onClose={approve}
      label={title}
      buttons={<Button text={t('common:understood')} onPress={approve} />}
    >
      <Label text={title} style={styles.title} />
      <SpanFormatter center data={t('air_puvra:note_text')} spanStyle={styles.marked} />
    </BottomSheet>
  );
}

/** Explains the loyalty programme, in which registered filters earn a new purifier. */
export function LoyaltyProgramActionSheet({ onClose, ...sheet }: SheetProps<undefined>) {
  const { t } = useTranslation();
  const [styles] = useTheme(styleSheet);
  const title = t('air_puvra:filter_replacement:6_year_loyalty_program');
  return (
    <BottomSheet
      {...sheet}
      onClose={onClose}
      label={title}
      buttons={
        <>
          <Button text={t('common:understood')} onPress={onClose} />
          <Link
            text={t('common:view_details')}
            onPress={() => void openAddress(t('air_puvra:filter_replacement:view_details_link'))}
            containerStyle={styles.link}
          />
        </>
      }
    >
      <Image source={AIR_PUVRA_FREE} resizeMode="contain" style={styles.picture} />
      <Label text={title} style={styles.title} />
      <Paragraph center text={t('air_puvra:filter_replacement:loyalty_program_paragraph')} />
    </BottomSheet>
  );
}

const styleSheet = createThemedStyles(({ text, primary, button }) => ({
  title: { ...Fonts.titleLarge, color: text, textAlign: 'center' },
  // Highlights words with a coloured background, because coloured text would be unreadable on light cards.
  marked: { ...Fonts.label, color: button.text, backgroundColor: primary },
  picture: { alignSelf: 'center', width: 240, height: 240 },
  link: { alignSelf: 'center' },
}));

registerSheet('air_puvra_operation_guide', AirPuvraOperationGuideActionSheet);
registerSheet('loyalty_program', LoyaltyProgramActionSheet);
