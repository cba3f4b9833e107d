/*
 * Draws a standard header button from the name of its icon. The name selects both the spoken label
 * and the picture, and the caller decides what a press does.
 */
import { useTranslation } from 'react-i18next';
import { SettingsIcon, TrashIcon, UtilClose } from '#/icons';
import { BackImage } from '../BackImage';
import { Touchable } from '../Touchable';
import { defaultStyleSheetFactory, useTheme } from '../theme/createThemedStyles';
import type { StandardHeaderElement } from './headerConfig';

/**
 * Translation keys of the labels for screen readers. The buttons show no text, so this is their
 * only name.
 */
const names = {
  arrow: 'spoken:back',
  delete: 'spoken:delete',
  close: 'spoken:close',
  settings: 'spoken:settings',
};

interface HeaderIconProps {
  iconName: StandardHeaderElement['iconName'];
  onPress(): void;
}

export function HeaderIcon({ iconName, onPress }: HeaderIconProps) {
  const { t } = useTranslation();
  return (
    <Touchable
      accessibilityLabel={t(names[iconName])}
      onPress={onPress}
      reach={10}
      style={{ borderRadius: 16 }}
    >
      <Picture iconName={iconName} />
    </Touchable>
  );
}

/**
 * A new icon name needs a case here and a key in `names`. Without a case nothing is returned, and
 * the button would be empty.
 */
function Picture({ iconName }: Pick<HeaderIconProps, 'iconName'>) {
  // The colours are the second entry of the result. Only the last two icons need them passed in.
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
