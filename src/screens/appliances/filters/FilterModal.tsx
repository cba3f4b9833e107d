/*
 * Lays out a modal page for changing a filter: a centred header on top, then the caller's content,
 * an optional button and an optional help link. Callers supply the texts and actions as props, and
 * nothing is kept in state here. Scrolling, pull-to-refresh and the close button are handed to the
 * modal layout, which gets them as configuration.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { TovraFaqLink } from '#/core/helpLinks';
import { openAddress } from '#/platform/links';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { Link } from '#/ui/Link';
import { preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import type { ScreenBehavior } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface FilterModalProps {
  overline?: string;
  headline: string;
  paragraph?: string;
  /** By default, closing goes back to the previous screen. */
  onClose?(): void;
  button?: { text: string; onPress(): void };
  /** Whether to show a link to the maker's help pages. */
  hasHelp?: boolean;
  refreshControl?: ScreenBehavior['refreshControl'];
  children?: ReactNode;
}

/** The layout for one step of a filter change. */
export function FilterModal(props: FilterModalProps) {
  // What remains in `texts` is the overline, headline and paragraph, which go to the header
  // unchanged. A new prop that isn't taken out here would end up there too.
  const { onClose, button, hasHelp = true, refreshControl, children, ...texts } = props;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  // The handler comes after the spread, so it replaces one from the preset, even when `onClose` is
  // undefined.
  const close = { ...preDefinedHeaderCombinations.standardClose, pressHandler: onClose };
  return (
    <ModalLayout
      headerConfig={{ variant: 'rightElementOnly', element: close }}
      screenBehavior={{ type: 'scroll', refreshControl }}
    >
      <Header center {...texts} />
      <View style={styles.content}>
        {children}
        {button && <Button {...button} />}
        {hasHelp && (
          <Link
            text={t('air_puvra:need_help_bei_filter_change')}
            onPress={() => void openAddress(TovraFaqLink)}
            containerStyle={styles.help}
            style={styles.helpText}
          />
        )}
      </View>
    </ModalLayout>
  );
}

/**
 * The gap separates the children, the button and the link, so they need no margins of their own.
 */
const sheet = createThemedStyles(({ size }) => ({
  content: { gap: size.xl, marginBottom: size.xl },
  help: { alignSelf: 'center' },
  helpText: { textAlign: 'center' },
}));
