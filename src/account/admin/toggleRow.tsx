import type { ListItemProps } from '#/ui/ListItem';
import { Toggle } from '#/ui/Toggle';

export const toggleRow = (
  label: string,
  value: boolean,
  onChange: (value: boolean) => void,
): ListItemProps => ({
  label,
  labelNumberOfLines: 2,
  rightElement: <Toggle value={value} onChange={onChange} />,
});
