import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { Select, UtilClose } from '#/icons';
import { Box } from '#/ui/Box';
import { Label } from '#/ui/Label';
import { ListItem, type ListItemProps } from '#/ui/ListItem';
import { Toggle } from '#/ui/Toggle';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface TaskSectionContainerProps {
  title: string;
  icon: ReactNode;
  children?: ReactNode;
}

/** A card with the fields for one type of device. */
export function TaskSectionContainer({ title, icon, children }: TaskSectionContainerProps) {
  const [styles] = useTheme(sheet);
  return (
    <Box style={styles.section}>
      <View style={styles.title}>
        {icon}
        <Label text={title} style={styles.titleText} />
      </View>
      {children}
    </Box>
  );
}

export function TaskRow(props: ListItemProps) {
  const [styles] = useTheme(sheet);
  return <ListItem {...props} style={styles.row} />;
}

interface TaskSwitchProps {
  label: string;
  value: boolean;
  onChange(value: boolean): void;
}

export const TaskSwitch = ({ label, value, onChange }: TaskSwitchProps) => (
  <TaskRow label={label} rightElement={<Toggle value={value} onChange={onChange} />} />
);

interface TaskChoiceProps {
  label: string;
  /** The name of the choice. Missing if nothing is chosen, and empty if the choice no longer exists. */
  chosen?: string;
  onPress(): void;
  onClear(): void;
}

/** A row that opens a list to choose from, and has a button that clears the choice. */
export function TaskChoice({ label, chosen, onPress, onClear }: TaskChoiceProps) {
  const [styles, { quiet, red, white }] = useTheme(sheet);
  const { t } = useTranslation();
  const isChosen = chosen !== undefined;
  return (
    <View>
      <TaskRow
        label={label}
        rightElement={
          isChosen ? (
            <Label small text={chosen || t('tasks:not_available')} numberOfLines={1} style={styles.chosen} />
          ) : (
            <Select iconColor={quiet} />
          )
        }
        onPress={onPress}
      />
      {isChosen && (
        // Placed over the row and not inside it, because a button must not contain another button.
        <View style={styles.clear}>
          <Touchable
            accessibilityLabel={t('spoken:delete_it', { name: chosen || label })}
            onPress={onClear}
            reach={8}
          >
            <UtilClose size={24} iconColor={white} backgroundColor={red} />
          </Touchable>
        </View>
      )}
    </View>
  );
}

const sheet = createThemedStyles(({ accent, brightness, size }) => ({
  section: { flexDirection: 'column', padding: 0, overflow: 'hidden', borderRadius: size.borderRadius },
  title: { flexDirection: 'row', alignItems: 'center', gap: size.m, padding: size.l },
  titleText: { flex: 1 },
  row: {
    minHeight: 56,
    paddingVertical: size.m,
    borderRadius: 0,
    // The card behind the rows already has a background. A second layer would be visible in translucent themes.
    backgroundColor: 'transparent',
    borderTopWidth: 1,
    borderTopColor: brightness,
  },
  chosen: { flexShrink: 1, maxWidth: '60%', marginRight: 36, color: accent },
  clear: { position: 'absolute', top: 0, bottom: 0, right: size.l, justifyContent: 'center' },
}));
