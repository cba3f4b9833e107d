import { View } from 'react-native';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useFontScale } from '#/ui/useFontScale';
import { TextLink } from './TextLink';

interface QuestionWithLinkProps {
  question: string;
  link: string;
  onPress(): void;
}

/** A question whose link leads to the login or the registration. */
export function QuestionWithLink({ question, link, onPress }: QuestionWithLinkProps) {
  const [styles] = useTheme(sheet);
  const { isOverSize } = useFontScale();
  return (
    <View style={[styles.row, isOverSize && styles.column]}>
      <Paragraph text={question} style={[styles.question, isOverSize && styles.centered]} />
      <TextLink text={link} onPress={onPress} />
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    columnGap: size.m,
    paddingVertical: size.m,
  },
  column: { flexDirection: 'column', flexWrap: 'nowrap' },
  question: { fontSize: 14 },
  centered: { textAlign: 'center' },
}));
