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

/** The name and the duration of an effect. */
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
        // Shows the error from the start, because an effect can't be saved without a name.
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
