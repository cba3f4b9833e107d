import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { PaperBin } from '#/icons';
import { ListItem } from '#/ui/ListItem';
import { Swipeout } from '#/ui/Swipeout';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface RemovableItemProps {
  name: string;
  summary: string;
  icon?: ReactNode;
  /** What a press opens; the name unless given. */
  hint?: string;
  onPress(): void;
  onRemove(): void;
}

/**
 * A part of a schedule in its form: pressed to edit it, drawn aside to remove it. Its key changes with the number of
 * parts, or one drawn aside would stay so for the part that takes its place.
 */
export function RemovableItem({ name, summary, icon, hint = name, onPress, onRemove }: RemovableItemProps) {
  const { t } = useTranslation();
  const [styles, { white }] = useTheme(sheet);
  return (
    <Swipeout
      rightButtons={[
        {
          label: `${t('common:remove')} ${name}`,
          onPress: onRemove,
          style: styles.remove,
          children: <PaperBin iconColor={white} />,
        },
      ]}
    >
      <ListItem
        label={name}
        subLabel={summary}
        subLabelNumberOfLines={1}
        subLabelStyle={styles.summary}
        hint={hint}
        icon={icon}
        onPress={onPress}
      />
    </Swipeout>
  );
}

const sheet = createThemedStyles(({ red, text }) => ({
  remove: { backgroundColor: red },
  summary: { color: text, opacity: 0.7, fontSize: 12, letterSpacing: 0, textTransform: 'none' },
}));
