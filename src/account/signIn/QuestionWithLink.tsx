import { View } from 'react-native';
import { Label } from '#/ui/Label';
import { Link } from '#/ui/Link';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useFontScale } from '#/ui/useFontScale';

interface QuestionWithLinkProps {
  question: string;
  link: string;
  onPress(): void;
}

/** Offers the other way in, such as "No account yet? Sign up". */
export function QuestionWithLink({ question, link, onPress }: QuestionWithLinkProps) {
  const [styles] = useTheme(sheet);
  const { isOverSize } = useFontScale();
  return (
    <View style={[styles.row, isOverSize && styles.column]}>
      <Label text={question} style={[styles.question, isOverSize && styles.centered]} />
      <Link text={link} onPress={onPress} style={styles.link} />
    </View>
  );
}

const sheet = createThemedStyles(({ text, size }) => ({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    columnGap: size.m,
    paddingVertical: size.m,
  },
  column: { flexDirection: 'column' },
  question: { color: text, fontSize: 14 },
  centered: { textAlign: 'center' },
  link: { fontSize: 14 },
}));
