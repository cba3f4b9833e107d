import { StyleSheet } from 'react-native';
import { Button } from '#/ui/Button';

interface CommandButtonProps {
  text: string;
  isActive: boolean;
  disabled?: boolean;
  onPress(): void;
}

/** One of a few orders side by side, of which the one in force is filled. */
export const CommandButton = ({ text, ...button }: CommandButtonProps) => (
  <Button size="new" text={text.toUpperCase()} style={styles.area} titleStyle={styles.title} {...button} />
);

const styles = StyleSheet.create({
  area: { flex: 1, alignSelf: 'stretch' },
  // Three German words fit side by side, also on the narrowest phones.
  title: { fontSize: 14, minWidth: 0, paddingHorizontal: 0, marginHorizontal: -6 },
});
