import { useTranslation } from 'react-i18next';
import { type LayoutChangeEvent, View } from 'react-native';
import { getRightElementFadeInOut } from '#/ui/durationTexts';
import { AppFormInput } from '#/ui/forms/AppFormInput';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { useEffectState } from './EffectProvider';
import { getTotalTime } from './effectSteps';

interface EffectHeadingProps {
  headline: string;
  onLayout(event: LayoutChangeEvent): void;
}

/** What the effect is called and how long it takes. */
export function EffectHeading({ headline, onLayout }: EffectHeadingProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const totalTime = useEffectState(({ colorEffects }) => getTotalTime(colorEffects));
  return (
    <View onLayout={onLayout} style={styles.heading}>
      <AppFormInput
        name="label"
        accessibilityLabel={t('spoken:name')}
        placeholder={t('effect:name_input_placeholder')}
        autoComplete="name"
        returnKeyType="done"
        // Without a name it can't be saved from the start on.
        touched
        errorStyle={styles.error}
      />
      <Label accessibilityRole="header" text={headline} style={styles.headline} />
      <Label small text={`${t('effect:total_time')}: ${getRightElementFadeInOut(totalTime).trim()}`} />
    </View>
  );
}

const sheet = createThemedStyles(({ accent, size }) => ({
  heading: { paddingBottom: size.m },
  error: { marginTop: size.s, marginLeft: size.l, color: accent },
  headline: { ...Fonts.titleNormal, marginTop: size.l },
}));
