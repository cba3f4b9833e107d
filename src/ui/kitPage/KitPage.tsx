/*
 * Shows the kit's examples on a sheet of paper with a selectable theme, language and width. The
 * query gives the starting values, and `KitPage` then keeps them in its state. The theme reaches
 * the examples through `KitProviders`, the language through the shared i18n instance, and the
 * width through the style of the paper.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { themes } from '#/core/themes/themes';
import { supportedLocales } from '#/i18n/tables';
import { PhoneScreen } from '#/platform/PhoneScreen';
import { examples } from './allExamples';
import { KitProviders } from './KitProviders';
import { Paper } from './Paper';
import { Row } from './Row';

/** The query selects what is shown: `?theme=2&language=de&width=360&only=Buttons`. */
const address = new URLSearchParams(location.search);

export function KitPage() {
  // The query is read only for the first render. Later choices don't change the address, so a
  // reload returns to its values.
  const [themeId, setThemeId] = useState(address.get('theme') ?? '1');
  const [language, setLanguage] = useState(address.get('language') ?? 'en');
  const [width, setWidth] = useState(Number(address.get('width') ?? 390));
  // With `only=Buttons`, the choices are hidden and just that example is rendered. A name that
  // isn't a key of `examples` leaves the paper empty.
  const only = address.get('only');
  // Renders the page again when the language changes, for examples that don't subscribe to it themselves.
  const { i18n } = useTranslation();
  // Also runs after the first render, so that the language of the query is applied without a
  // press.
  useEffect(() => {
    void i18n.changeLanguage(language);
  }, [i18n, language]);

  return (
    <PhoneScreen>
      <ScrollView>
        {!only && (
          <View style={styles.choices}>
            <Choice options={themes.map(({ id }) => id)} chosen={themeId} onChoose={setThemeId} />
            <Choice options={Object.keys(supportedLocales)} chosen={language} onChoose={setLanguage} />
            <Choice
              options={['360', '390']}
              chosen={String(width)}
              onChoose={(next) => setWidth(Number(next))}
            />
          </View>
        )}
        <KitProviders themeId={themeId} onChangeTheme={setThemeId}>
          <Paper style={{ width, gap: 40, padding: 20 }}>
            {Object.entries(examples)
              .filter(([name]) => !only || name === only)
              .map(([name, Example]) => (
                <Example key={name} />
              ))}
          </Paper>
        </KitProviders>
      </ScrollView>
    </PhoneScreen>
  );
}

/**
 * Options are texts and are compared with `===`, so the width is converted in both directions. A
 * width of 400 from the query works, but marks neither "360" nor "390" as chosen.
 */
interface ChoiceProps {
  options: string[];
  chosen: string;
  onChoose(option: string): void;
}

const Choice = ({ options, chosen, onChoose }: ChoiceProps) => (
  <Row>
    {options.map((option) => (
      <Pressable
        key={option}
        accessibilityRole="button"
        onPress={() => onChoose(option)}
        style={styles.choice}
      >
        <Text style={option === chosen && styles.chosen}>{option}</Text>
      </Pressable>
    ))}
  </Row>
);

const styles = StyleSheet.create({
  choices: { padding: 12, gap: 8 },
  choice: { minWidth: 32, minHeight: 32, alignItems: 'center', justifyContent: 'center' },
  chosen: { fontWeight: 'bold', textDecorationLine: 'underline' },
});
