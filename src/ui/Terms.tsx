/*
 * Renders a check box next to a translated sentence that contains two links. The acceptance is
 * kept twice: local state drives the check box, and each press also writes the new value to the
 * store, where other code can read it. The links are built as elements without text and are handed
 * to `Trans`, which places them in the sentence.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { Trans, useTranslation } from 'react-i18next';
import { type StyleProp, Text, View, type ViewStyle } from 'react-native';
import { useSelector } from 'react-redux';
import { accountActions, getTermsAccepted } from '#/core/account/accountSlice';
import { ModalRoute } from '#/core/navigation/routes';
import { CheckBoxBaseComponent } from './CheckBoxBaseComponent';
import type { Navigation } from './layouts/useHeader';
import { pressableText } from './pressableText';
import { Touchable } from './Touchable';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';
import { Fonts } from './theme/typography';
import { useActions } from './useActions';

/** A check box for accepting the terms of use and the privacy policy, with links to both. */
export function Terms({ style }: { style?: StyleProp<ViewStyle> }) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const navigation = useNavigation<Navigation>();
  const [setTermsAccepted] = useActions([accountActions.setTermsAccepted]);
  // The store only supplies the initial value, for example when the user returns to the form.
  // Later changes made elsewhere in the store don't move the check box. The selector hook still
  // runs at each render, as the rules of hooks require.
  const [isAccepted, setIsAccepted] = useState(useSelector(getTermsAccepted));

  // These names are inserted both into the visible sentence and into the check box's spoken label.
  // The label is plain text, so the numbered tags that mark the links are removed from it.
  const texts = { terms: t('terms:terms'), privacy: t('terms:privacy') };
  // The translation refers to the links by their position in `components`: tag 0 is the terms of
  // use and tag 1 the privacy policy. Changing the order there would swap the destinations.
  const link = (route: string, label: string) => (
    <Text
      {...pressableText(() => navigation.navigate(route), label, t('spoken:leads_to', { name: label }))}
      style={styles.link}
    />
  );
  return (
    <View style={[styles.row, style]}>
      <Touchable
        accessibilityRole="checkbox"
        accessibilityState={{ checked: isAccepted }}
        accessibilityLabel={t('terms:agree', texts).replace(/<\/?\d>/g, '')}
        reach={9}
        style={styles.box}
        onPress={() => {
          // Both calls use the value from this render, so the check box and the store receive the
          // same result.
          setIsAccepted(!isAccepted);
          setTermsAccepted(!isAccepted);
        }}
      >
        <CheckBoxBaseComponent isChecked={isAccepted} />
      </Touchable>
      <Trans
        parent={Text}
        style={styles.text}
        t={t}
        i18nKey="terms:agree"
        values={texts}
        components={[
          link(ModalRoute.TERMS_OF_USE, texts.terms),
          link(ModalRoute.PRIVACY_POLICY, texts.privacy),
        ]}
      />
    </View>
  );
}

const sheet = createThemedStyles(({ accent, text }) => ({
  row: { flexDirection: 'row', alignItems: 'center' },
  box: { borderRadius: 13 },
  text: { ...Fonts.labelSecondary, color: text, marginLeft: 15, maxWidth: 250 },
  link: { color: accent, textDecorationLine: 'underline' },
}));
