import { useTranslation } from 'react-i18next';
import type { TemperaturePreset } from '#/core/appConfig/AppConfig';
import { getColorByKelvin } from '#/core/colors/getColorByKelvin';
import { getCommonWhites } from '#/devices/products/whiteRanges';
import { useGroupMembers } from '../groups/useDeviceGroupStateSelector';
import { CustomSlider } from './CustomSlider';
import type { ChangeCounter, GroupChanges } from './changeCounter';
import { lightTemperature } from './lightProperties';
import { TemperatureTile } from './TemperatureTile';
import { getMeanKelvin } from './useGroupColorByColorMode';
import { useGroupLight, useLight } from './useLight';

interface ColorTemperatureProps extends ChangeCounter {
  localDeviceId: string;
}

interface ColorTemperatureGroupProps extends GroupChanges {
  /** The id of a device group or room. */
  deviceGroupId: string;
}

interface NamedTemperatureProps {
  temperature: TemperaturePreset;
}

/** A slider for the colour temperature of one lamp. */
export function ColorTemperature(props: ColorTemperatureProps & { productId?: string }) {
  const { localDeviceId, productId = '', ...changes } = props;
  const [kelvin, choose] = useLight(localDeviceId, lightTemperature, changes);
  return <ColorTemperatureComponent value={kelvin} productIds={[productId]} onChange={choose} />;
}

export function ColorTemperatureGroup(props: ColorTemperatureGroupProps) {
  const [kelvin, choose] = useGroupTemperature(props);
  const { targets } = useGroupMembers(props.deviceGroupId, lightTemperature.traitId);
  const productIds = targets.map(({ productId }) => productId);
  return <ColorTemperatureComponent value={kelvin} productIds={productIds} onChange={choose} />;
}

/** A tile that sets one lamp to a named white. */
export function ColorTemperatureControl(props: ColorTemperatureProps & NamedTemperatureProps) {
  const { localDeviceId, temperature, ...changes } = props;
  const [kelvin, choose] = useLight(localDeviceId, lightTemperature, changes);
  return <Tile kelvin={kelvin} temperature={temperature} onChange={choose} />;
}

export function ColorTemperatureGroupControl(props: ColorTemperatureGroupProps & NamedTemperatureProps) {
  const { temperature, ...group } = props;
  const [kelvin, choose] = useGroupTemperature(group);
  return <Tile kelvin={kelvin} temperature={temperature} onChange={choose} />;
}

/** Returns the mean temperature of the lamps, or 0 if none is connected, and the function that sets it for all. */
function useGroupTemperature({ deviceGroupId, ...changes }: ColorTemperatureGroupProps) {
  const { values, choose } = useGroupLight(deviceGroupId, lightTemperature, changes);
  return [getMeanKelvin(values) || 0, choose] as const;
}

interface ColorTemperatureComponentProps {
  value: number;
  /** The products of all lamps that the slider controls. */
  productIds: readonly string[];
  onChange(kelvin: number): void;
}

function ColorTemperatureComponent({ value, productIds, onChange }: ColorTemperatureComponentProps) {
  const { t } = useTranslation();
  const { min, max } = getCommonWhites(productIds);
  return (
    <CustomSlider
      accessibilityLabel={t('widget:temperature')}
      value={value}
      min={min}
      max={max}
      step={1}
      gradientStart={getColorByKelvin(min)}
      gradientEnd={getColorByKelvin(max - 200)}
      onRelease={onChange}
    />
  );
}

interface TileProps extends NamedTemperatureProps {
  kelvin: number;
  onChange(kelvin: number): void;
}

const Tile = ({ kelvin, temperature, onChange }: TileProps) => (
  <TemperatureTile
    isDeviceDetails
    temperature={temperature}
    isActive={kelvin === temperature.kelvin}
    onPress={() => onChange(temperature.kelvin)}
  />
);
