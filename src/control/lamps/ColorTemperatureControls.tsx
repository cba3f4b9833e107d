import { useTranslation } from 'react-i18next';
import type { TemperaturePreset } from '#/core/appConfig/AppConfig';
import { getColorByKelvin } from '#/core/colors/getColorByKelvin';
import { getCommonWhites } from '#/devices/products/whiteRanges';
import { useGroupMembers } from '../groups/useDeviceGroupStateSelector';
import { CustomSlider } from './CustomSlider';
import type { ChangeCounter, GroupChanges } from './changes';
import { lightTemperature } from './lightProperties';
import { TemperatureTile } from './TemperatureTile';
import { getMeanKelvin } from './useGroupColorByColorMode';
import { useGroupLight, useLight } from './useLight';

interface ColorTemperatureProps extends ChangeCounter {
  localDeviceId: string;
}

interface ColorTemperatureGroupProps extends GroupChanges {
  /** Of a device group or a room. */
  deviceGroupId: string;
}

interface NamedTemperatureProps {
  temperature: TemperaturePreset;
}

/** Sets the white of one lamp. */
export function ColorTemperature(props: ColorTemperatureProps & { productId?: string }) {
  const { localDeviceId, productId = '', ...changes } = props;
  const [kelvin, choose] = useLight(localDeviceId, lightTemperature, changes);
  return <ColorTemperatureComponent value={kelvin} productIds={[productId]} onChange={choose} />;
}

/** Sets the white of all lamps of a group or room. */
export function ColorTemperatureGroup(props: ColorTemperatureGroupProps) {
  const [kelvin, choose] = useGroupTemperature(props);
  const { targets } = useGroupMembers(props.deviceGroupId, lightTemperature.traitId);
  const productIds = targets.map(({ productId }) => productId);
  return <ColorTemperatureComponent value={kelvin} productIds={productIds} onChange={choose} />;
}

/** Gives one lamp a white that has a name. */
export function ColorTemperatureControl(props: ColorTemperatureProps & NamedTemperatureProps) {
  const { localDeviceId, temperature, ...changes } = props;
  const [kelvin, choose] = useLight(localDeviceId, lightTemperature, changes);
  return <Tile kelvin={kelvin} temperature={temperature} onChange={choose} />;
}

/** The same for all lamps of a group or room. */
export function ColorTemperatureGroupControl(props: ColorTemperatureGroupProps & NamedTemperatureProps) {
  const { temperature, ...group } = props;
  const [kelvin, choose] = useGroupTemperature(group);
  return <Tile kelvin={kelvin} temperature={temperature} onChange={choose} />;
}

/** The mean of what the lamps report; 0 while none is connected. */
function useGroupTemperature({ deviceGroupId, ...changes }: ColorTemperatureGroupProps) {
  const { values, choose } = useGroupLight(deviceGroupId, lightTemperature, changes);
  return [getMeanKelvin(values) || 0, choose] as const;
}

interface ColorTemperatureComponentProps {
  value: number;
  /** Of all lamps that are set. */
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
