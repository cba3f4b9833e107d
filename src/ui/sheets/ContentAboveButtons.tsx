import type { ReactNode } from 'react';
import { ScrollView, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

interface ContentAboveButtonsProps {
  buttons?: ReactNode;
  /** The style of the content. */
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** Content that scrolls if the screen is too short, with buttons that always stay visible below it. */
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
