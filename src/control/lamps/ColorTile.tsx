import type { NamedColor } from '#/core/appConfig/AppConfig';
import { hexToRgb } from '#/core/colors/colorTexts';
import { useLocalText } from '#/i18n/useLocalText';
import { isDarkFill, SquareTile, type SquareTileLook } from './SquareTile';

interface ColorTileProps extends SquareTileLook {
  color: NamedColor;
  onPress(color: NamedColor): void;
}

export const ColorTile = ({ color, onPress, ...look }: ColorTileProps) => (
  <SquareTile
    name={useLocalText()(color.label)}
    colors={[color.color]}
    isDark={isDarkFill([hexToRgb(color.color)])}
    onPress={() => onPress(color)}
    {...look}
  />
);
