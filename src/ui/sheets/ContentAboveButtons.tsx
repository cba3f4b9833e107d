import type { ReactNode } from 'react';
import { ScrollView, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

interface ContentAboveButtonsProps {
  buttons?: ReactNode;
  /** Of the content. */
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** For a column that ends with the screen: what has no room there scrolls, and the buttons stay within reach. */
export const ContentAboveButtons = ({ buttons, style, children }: ContentAboveButtonsProps) => (
  <>
    <ScrollView
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      style={styles.view}
      contentContainerStyle={style}
    >
      {children}
    </ScrollView>
    {buttons}
  </>
);

const styles = StyleSheet.create({
  view: { flexGrow: 0, flexShrink: 1 },
});
