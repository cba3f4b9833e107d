import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '#/ui/Button';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useFontScale } from '#/ui/useFontScale';

/** With enlarged texts, the buttons are stacked vertically. */
export function CommandRow({ children }: { children: ReactNode }) {
  const [styles] = useTheme(sheet);
  const { isOverSize } = useFontScale();
  return <View style={[styles.row, isOverSize && styles.column]}>{children}</View>;
}

interface CommandButtonProps {
  text: string;
  isActive: boolean;
  disabled?: boolean;
  onPress(): void;
}

/** A button for one of several commands. The active one is filled. */
export const CommandButton = ({ text, ...button }: CommandButtonProps) => (
  <Button size="new" text={text.toUpperCase()} style={layout.area} titleStyle={layout.title} {...button} />
);

const layout = StyleSheet.create({
  area: { flex: 1, alignSelf: 'stretch' },
  // Small enough for three German labels next to each other, even on the narrowest phones.
  title: { fontSize: 14, minWidth: 0, paddingHorizontal: 0, marginHorizontal: -6 },
});

const sheet = createThemedStyles(({ size }) => ({
  row: { flexDirection: 'row', gap: size.m },
  column: { flexDirection: 'column' },
}));
