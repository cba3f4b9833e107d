/*
 * Shows headers, labels, paragraphs and formatted text in their variants. Some texts come from the
 * translations, so their length depends on the language, while others are fixed.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { Header } from '../../Header';
import { Label } from '../../Label';
import { Paragraph } from '../../Paragraph';
import { SpanFormatter } from '../../SpanFormatter';

export function Texts() {
  const { t } = useTranslation();
  // The centred header has a single long word as its headline, which offers no space for a line
  // break. The last text contains its formatting marks as plain characters, which `SpanFormatter`
  // receives unchanged.
  return (
    <View style={{ gap: 16 }}>
      <Header
        overline="Tovra Home"
        headline={t('error:default:title')}
        paragraph={t('error:default:message')}
        weatherInfo={{ symbolCode: 'partlycloudy_day', airTemperature: 21.5 }}
      />
      <Header
        center
        overline="Tovra Home"
        headline="Wohnzimmerstehlampe"
        paragraph={t('error:default:message')}
      />
      <Label text="Label" />
      <Label text="Small" small />
      <Label text="Secondary" secondary />
      <Label text="Sub label" subLabel />
      <Paragraph text={t('error:default:message')} />
      <Paragraph text={t('error:default:message')} secondary />
      <SpanFormatter data="Hold the button for *five seconds* and read *<link:https://example.com/help/>the instructions<link>*." />
    </View>
  );
}
