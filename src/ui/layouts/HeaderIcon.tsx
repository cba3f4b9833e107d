import { SettingsIcon, TrashIcon, UtilClose } from '#/icons';
import { BackImage } from '../BackImage';
import { Touchable } from '../Touchable';
import { defaultStyleSheetFactory, useTheme } from '../theme/createThemedStyles';
import type { StandardHeaderElement } from './headerConfig';

const names = { arrow: 'back', delete: 'delete', close: 'close', settings: 'settings' };

interface HeaderIconProps {
  iconName: StandardHeaderElement['iconName'];
  onPress(): void;
}

export const HeaderIcon = ({ iconName, onPress }: HeaderIconProps) => (
  <Touchable accessibilityLabel={names[iconName]} onPress={onPress} reach={10} style={{ borderRadius: 16 }}>
    <Picture iconName={iconName} />
  </Touchable>
);

function Picture({ iconName }: Pick<HeaderIconProps, 'iconName'>) {
  const [, { button, primary, card, tab }] = useTheme(defaultStyleSheetFactory);
  switch (iconName) {
    case 'arrow':
      return <BackImage />;
    case 'delete':
      return <TrashIcon />;
    case 'close':
      return <UtilClose iconColor={button.text} backgroundColor={primary} />;
    case 'settings':
      return <SettingsIcon cardColor={card} inactiveTabColor={tab.inactive} />;
  }
}
