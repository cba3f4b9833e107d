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
  /** What a press opens, for screen readers. By default, the name. */
  hint?: string;
  onPress(): void;
  onRemove(): void;
}

/**
 * A part of a schedule, as a row in its form. Pressing the row edits the part, and swiping it reveals the button that
 * removes it. The row's React key has to include the number of parts. Otherwise, after a removal, the next part would
 * appear in the row that is still swiped open.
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
