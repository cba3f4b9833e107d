/*
 * Draws a wrapping grid of round icons and marks the picked one. The grid keeps its own copy of
 * the selection, which starts from the props and then follows the presses, while each press is
 * also reported to the parent through `onSelect`.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { IconProps } from '#/icons';
import { RoundIcon } from '#/ui/RoundIcon';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

export interface IconsViewProps {
  /**
   * Each name is also the React key of its cell, so the list must not contain duplicates.
   */
  icons: readonly string[];
  /** By default, the text colour. */
  colors?: Pick<IconProps, 'iconColor' | 'iconFillColor'>;
  selectedIcon: string;
  onSelect(icon: string): void;
}

export function IconsView({ icons, colors, selectedIcon, onSelect }: IconsViewProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  // `selectedIcon` is only the initial value. A later change of that prop doesn't move the mark
  // unless the grid mounts again.
  const [selected, setSelected] = useState(selectedIcon);
  return (
    <View style={styles.grid}>
      {icons.map((icon) => (
        <Touchable
          key={icon}
          accessibilityLabel={icon}
          accessibilityHint={t('spoken:selects', { name: icon })}
          selected={icon === selected}
          onPress={() => {
            setSelected(icon);
            onSelect(icon);
          }}
          style={styles.icon}
        >
          <RoundIcon
            secondary
            icon={icon}
            wrapperSize={64}
            iconSize={32}
            {...colors}
            style={icon !== selected && styles.plain}
          />
        </Touchable>
      ))}
    </View>
  );
}

const sheet = createThemedStyles(({ background, size }) => ({
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: size.s },
  icon: { borderRadius: 32 },
  plain: { backgroundColor: background },
}));
