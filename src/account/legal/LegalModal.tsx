/*
 * Shows the terms of use or the privacy policy in a modal screen that renders Markdown. Both
 * screens share `LegalModal` and differ only in their entry in `legalTexts`. The text is read from
 * the store. If it's missing or in another language, an effect fetches it and dispatches it to the
 * store, which renders the screen again with the new text.
 */
import { Markdown, type NativeStyles } from 'markdown-to-jsx/native';
import { useEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { ActivityIndicator } from 'react-native';
import { useSelector } from 'react-redux';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { appActions, getTerms } from '#/core/appSlice';
import { logS, warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { dispatch } from '#/core/store/storeAccess';
import { openAddress } from '#/platform/links';
import { Header } from '#/ui/Header';
import { closeHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts, ibmWeights } from '#/ui/theme/typography';

/**
 * Each key is also the name of the text in the result of `getTerms`, and with the suffix
 * `Language` the name of its language, such as `termsOfUseLanguage`. `as const` keeps the literal
 * types that these lookups need.
 */
const legalTexts = {
  termsOfUse: {
    headline: 'terms:terms',
    fetchMethod: 'getTermsOfUse',
    store: appActions.setTermsOfUse,
    logTag: 'TermsOfUseModal',
  },
  privacyPolicy: {
    headline: 'terms:privacy',
    fetchMethod: 'getPrivacyPolicy',
    store: appActions.setPrivacyPolicy,
    logTag: 'PrivacyPolicyModal',
  },
} as const;

export const TermsOfUseModal = () => <LegalModal name="termsOfUse" />;
export const PrivacyPolicyModal = () => <LegalModal name="privacyPolicy" />;

/** Fetches the text from the cloud only if the app has none in the current language. */
function LegalModal({ name }: { name: keyof typeof legalTexts }) {
  const { headline, fetchMethod, store, logTag } = legalTexts[name];
  const { t, i18n } = useTranslation();
  const { language } = i18n;
  const [styles, { accent }] = useTheme(sheet);
  const terms = useSelector(getTerms);
  const text = terms[name];
  // An empty text is never current. A text in another language isn't either, but it stays visible
  // until its replacement arrives, because the spinner depends on `text` alone.
  const isCurrent = Boolean(text) && terms[`${name}Language`] === language;
  const { [fetchMethod]: fetchText } = useApi();

  // Storing the answer makes `isCurrent` true, so the next run returns at once. A failure changes
  // neither dependency, which prevents an endless loop of requests while the phone is offline.
  useEffect(() => {
    if (isCurrent) return;
    fetchText().then(
      (answer) => dispatch(store({ ...answer, language })),
      (error) => logS(logTag, describeFailure(error).message), // retried when the screen is opened again
    );
  }, [isCurrent, language]);

  // Memoized so that the renderer gets the same options object until the theme or the text
  // changes.
  const options = useMemo(
    () => ({
      styles: styles as NativeStyles,
      disableParsingRawHTML: true,
      onLinkPress: (address: string) => void openAddress(address).catch((error) => warnS(logTag, error)),
    }),
    [styles, logTag],
  );
  // `withoutTitle` needs an exact match with the translated headline. For `# Terms of use\n`, it
  // cuts 12 + 2 = 14 characters and leaves the line break, which Markdown ignores at the start.
  // Any other beginning stays as it is.
  return (
    <ModalLayout headerConfig={closeHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header center overline={t('terms:legal')} headline={t(headline)} />
      {text ? (
        <Markdown options={options}>{withoutTitle(text, t(headline))}</Markdown>
      ) : (
        <ActivityIndicator accessibilityLabel={t('spoken:loading')} color={accent} style={{ flex: 1 }} />
      )}
    </ModalLayout>
  );
}

/** Removes the title at the beginning of a text, because the screen's heading already shows it. */
const withoutTitle = (text: string, title: string): string =>
  text.startsWith(`# ${title}\n`) ? text.slice(title.length + 2) : text;

/** The keys are the Markdown renderer's names for the parts of a text. */
const sheet = createThemedStyles(({ text: color, accent, border, card, disabled, size }) => {
  // Shared by the three heading levels. It's spread after the font, so its colour and margins win
  // over values of the same name there.
  const heading = { color, marginTop: size.l, marginBottom: size.m };
  const cell = { padding: size.m };
  return {
    text: { ...Fonts.bodyNormal, color },
    paragraph: { ...Fonts.bodyNormal, color, marginBottom: size.l },
    heading1: { ...Fonts.titleMedium, ...heading },
    heading2: { ...Fonts.titleNormal, fontSize: 18, ...heading },
    heading3: { ...Fonts.titleNormal, ...heading },
    strong: { ...ibmWeights.semibold, color },
    em: { fontStyle: 'italic' },
    link: { color: accent, textDecorationLine: 'underline' },
    listItem: { marginBottom: size.m },
    listUnordered: { marginBottom: size.m },
    listOrdered: { marginBottom: size.m },
    listItemBullet: { color },
    listItemNumber: { color },
    codeInline: { color },
    codeBlock: { backgroundColor: card, borderRadius: size.m, padding: size.l, marginBottom: size.l },
    blockquote: { borderLeftWidth: 3, borderLeftColor: disabled, paddingLeft: size.l, marginBottom: size.l },
    table: { backgroundColor: card, borderRadius: size.l, borderWidth: 0, marginBottom: size.l },
    tableHeader: { backgroundColor: 'transparent' },
    tableHeaderCell: cell,
    tableHeaderText: { ...ibmWeights.semibold, color },
    tableCell: cell,
    tableCellDivider: { borderRightWidth: 0 },
    tableRowDivider: { borderBottomWidth: 1, borderBottomColor: border },
  };
});
