/*
 * Shows a card whose heading folds its rows in and out. One folding state drives the heading's
 * text, the arrow and the content, so they change together. While folded, the heading stands for
 * the selected choice, if there is one.
 */
import type { ReactNode } from 'react';
import { Animated, type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native';
import { Arrow } from '#/icons';
import { Box } from '#/ui/Box';
import { FoldingContent, useFolding } from '#/ui/FoldingContent';
import { Label } from '#/ui/Label';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

export interface AccordionProps {
  headerTitle: string;
  /**
   * Applies to the title only while the rows are shown.
   */
  headerStyle?: StyleProp<TextStyle>;
  /** The selected choice. The heading shows it instead of the title while the rows are hidden. */
  selected?: { label: string; icon: ReactNode };
  /**
   * Comes after the card's own style, so it wins where both set the same property.
   */
  accordionContainerStyle?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export function AccordionListItem(props: AccordionProps) {
  const { headerTitle, headerStyle, selected, accordionContainerStyle, children } = props;
  const [styles, { quiet }] = useTheme(sheet);
  const { isOpen, progress, toggle } = useFolding(500);
  // Undefined while the rows are shown or if nothing is selected, and then the heading falls back
  // to the title.
  const chosen = isOpen ? undefined : selected;
  // Follows the folding: at a progress of 0.5 the arrow has made a quarter turn, and at 1 it
  // points the opposite way.
  const rotate = progress.interpolate({ inputRange: [0, 1], outputRange: ['0rad', `${Math.PI}rad`] });
  return (
    <Box style={[styles.card, accordionContainerStyle]}>
      <Touchable
        aria-expanded={isOpen}
        accessibilityLabel={chosen ? `${headerTitle}: ${chosen.label}` : headerTitle}
        onPress={toggle}
        style={styles.heading}
      >
        {chosen?.icon}
        <Label text={chosen?.label ?? headerTitle} style={[styles.title, !chosen && isOpen && headerStyle]} />
        <Animated.View style={{ transform: [{ rotate }] }}>
          <Arrow iconColor={quiet} />
        </Animated.View>
      </Touchable>
      <FoldingContent isOpen={isOpen} progress={progress}>
        <View>{children}</View>
      </FoldingContent>
    </Box>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  card: {
    flexDirection: 'column',
    minHeight: 52,
    padding: 0,
    overflow: 'hidden',
    borderRadius: size.borderRadiusSecondary,
  },
  heading: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: size.m,
    minHeight: 52,
    paddingHorizontal: size.l,
  },
  title: { flex: 1 },
}));
