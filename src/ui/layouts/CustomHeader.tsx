/*
 * Lays out a header as a row with one slot at each end.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

interface CustomHeaderProps {
  leftElement?: ReactNode;
  rightElement?: ReactNode;
  topMargin?: number;
}

/**
 * Both wrappers are drawn even if their slot is empty. With a single child, `space-between` would
 * move a lone right element to the left.
 */
export const CustomHeader = ({ leftElement, rightElement, topMargin = 0 }: CustomHeaderProps) => (
  <View style={[styles.row, { marginTop: topMargin }]}>
    <View>{leftElement}</View>
    <View>{rightElement}</View>
  </View>
);

const styles = StyleSheet.create({
  row: {
    minHeight: 56,
    paddingVertical: 4,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 20,
  },
});
