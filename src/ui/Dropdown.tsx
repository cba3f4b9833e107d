/*
 * Joins a pressable title row to content that folds. `useFolding` holds the state: `isOpen`
 * chooses the title and is spoken as the expanded state, while `progress` drives both the arrow
 * and the height of the content. The `toggle` of the title row is also put into a context, so that
 * a component deep in the content can close the dropdown.
 */
import { createContext, type ReactNode, useContext } from 'react';
import { Animated, type StyleProp, View, type ViewStyle } from 'react-native';
import { Arrow } from '#/icons';
import { FoldingContent, useFolding } from './FoldingContent';
import { Label } from './Label';
import { Touchable } from './Touchable';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

const DropdownToggleContext = createContext<(() => void) | null>(null);

/**
 * Returns the function that opens or closes the nearest dropdown above the caller. Throws if there
 * is none, since the context then has its default of null.
 */
export function useDropdownToggle(): () => void {
  const toggle = useContext(DropdownToggleContext);
  if (!toggle) throw new Error('Please use useDropdown inside dropdown context');
  return toggle;
}

interface DropdownProps {
  children?: ReactNode;
  header?: string;
  /** Replaces the header while the dropdown is open. */
  expandedStateHeader?: string;
  /** The padding above and below the title, as one of the theme's sizes. */
  collapsedHeight?: 's' | 'm' | 'l' | 'xl' | 'xxl';
  /**
   * In milliseconds. With 0, the dropdown opens and closes at once.
   */
  animationDuration?: number;
  accordionContainerStyle?: StyleProp<ViewStyle>;
}

/** A card whose title row opens and closes the content below it. */
export function Dropdown(props: DropdownProps) {
  const {
    children,
    header = '',
    expandedStateHeader,
    collapsedHeight = 'm',
    animationDuration = 500,
  } = props;
  const [styles, colors] = useTheme(sheet);
  const { isOpen, progress, toggle } = useFolding(animationDuration);
  // The arrow follows the same value as the content, so both move in step: at a progress of 0.5,
  // it has turned by 90 degrees.
  const rotate = progress.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '180deg'] });
  // An empty `expandedStateHeader` counts as missing, and the normal header stays.
  const title = (isOpen && expandedStateHeader) || header;

  return (
    <View style={[styles.card, props.accordionContainerStyle]}>
      <Touchable
        accessibilityLabel={title}
        accessibilityState={{ expanded: isOpen }}
        onPress={toggle}
        style={[styles.titleRow, { paddingVertical: colors.size[collapsedHeight] }]}
      >
        <Label text={title} style={styles.title} />
        <Animated.View style={{ transform: [{ rotate }] }}>
          <Arrow iconColor={colors.quiet} />
        </Animated.View>
      </Touchable>
      <FoldingContent isOpen={isOpen} progress={progress}>
        <DropdownToggleContext value={toggle}>{children}</DropdownToggleContext>
      </FoldingContent>
    </View>
  );
}

const sheet = createThemedStyles(({ card, text, size }) => ({
  card: { backgroundColor: card, paddingHorizontal: size.l, borderRadius: size.borderRadius },
  titleRow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', minHeight: 44 },
  title: { color: text, flexShrink: 1 },
}));
