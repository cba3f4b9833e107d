/*
 * Places its children side by side, and continues on a new line when the width is used up.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

export const Row = ({ children }: { children: ReactNode }) => <View style={styles.row}>{children}</View>;

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
});
