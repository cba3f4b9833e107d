import type { TemperaturePreset } from '#/core/appConfig/AppConfig';
import { getColorByKelvin } from '#/core/colors/getColorByKelvin';
import { useLocalText } from '#/i18n/useLocalText';
import { isDarkFill, SquareTile, type SquareTileLook } from './SquareTile';

interface TemperatureTileProps extends SquareTileLook {
  temperature: TemperaturePreset;
  onPress(temperature: TemperaturePreset): void;
}

export function TemperatureTile({ temperature, onPress, ...look }: TemperatureTileProps) {
  const { kelvin, label } = temperature;
  return (
    <SquareTile
      name={useLocalText()(label)}
      // The exact colour of daylight would be white on a white card.
      colors={[getColorByKelvin(kelvin === 6500 ? kelvin - 250 : kelvin)]}
      isDark={kelvin > 0 && isDarkFill([getColorByKelvin(kelvin, 'rgb')])}
      onPress={() => onPress(temperature)}
      {...look}
    />
  );
}
