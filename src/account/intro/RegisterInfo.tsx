/*
 * Renders the advantages of an account as a bulleted list inside a dropdown. The whole list is one
 * translated string, split at each `#`: `a#b#c` gives three bullets, so a translation can have its
 * own number of reasons without a change here.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { Dropdown } from '#/ui/Dropdown';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/** A dropdown that explains the advantages of an account. */
export function RegisterInfo() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <Dropdown header={t('login:infoTitle')} animationDuration={250}>
      <View style={styles.body}>
        <Paragraph text={t('login:infoDescription')} style={styles.text} />
        {t('login:info')
          .split('#')
          .map((reason, index) => (
            <View key={index} style={styles.reason}>
              <Paragraph aria-hidden text="●" style={styles.bullet} />
              <Paragraph text={reason} style={styles.text} />
            </View>
          ))}
      </View>
    </Dropdown>
  );
}

/**
 * The small bullet has the same line height as the text, which aligns it with the first line of
 * its reason. `flexShrink` lets a long reason wrap beside the bullet instead of overflowing the
 * row.
 */
const sheet = createThemedStyles(({ size }) => ({
  body: { gap: size.m, paddingBottom: size.l },
  reason: { flexDirection: 'row', gap: size.m },
  bullet: { fontSize: 8, lineHeight: 20 },
  text: { fontSize: 14, lineHeight: 20, flexShrink: 1 },
}));
