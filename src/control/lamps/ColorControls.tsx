import type { NamedColor } from '#/core/appConfig/AppConfig';
import type { RGBColor } from '#/core/colors/colors';
import { hexToRgb, rgbToHex } from '#/core/colors/colorTexts';
import { DefaultRGBColor } from '#/devices/defaults';
import { ColorPicker } from './ColorPicker';
import { ColorTile } from './ColorTile';
import type { ChangeCounter, GroupChanges } from './changeCounter';
import { lightColor } from './lightProperties';
import { useGroupColor } from './useGroupColor';
import { useGroupLight, useLight } from './useLight';

interface ColorProps extends ChangeCounter {
  localDeviceId: string;
}

interface ColorGroupProps extends GroupChanges {
  /** The id of a device group or room. */
  deviceGroupId: string;
}

interface NamedColorProps {
  color: NamedColor;
}

/** The colour wheel for one lamp. The tile is `ColorControl`. */
export const Color = ({ localDeviceId, ...changes }: ColorProps) => (
  <Wheel light={useLight(localDeviceId, lightColor, changes)} />
);

/** The colour wheel for a group or room. Starts at white if the lamps' colours differ. */
export const ColorGroup = (props: ColorGroupProps) => <Wheel light={useGroupColorLight(props)} />;

/** The tile that sets one lamp to a named colour. The wheel is `Color`. */
export const ColorControl = ({ localDeviceId, color, ...changes }: ColorProps & NamedColorProps) => (
  <Tile light={useLight(localDeviceId, lightColor, changes)} color={color} />
);

/** The tile that sets a group or room to a named colour. */
export const ColorGroupControl = ({ color, ...group }: ColorGroupProps & NamedColorProps) => (
  <Tile light={useGroupColorLight(group)} color={color} />
);

type Light = [color: RGBColor | undefined, choose: (color: RGBColor) => void];

function useGroupColorLight({ deviceGroupId, ...changes }: ColorGroupProps): Light {
  const { choose } = useGroupLight(deviceGroupId, lightColor, changes);
  return [useGroupColor(deviceGroupId), choose];
}

/** How long slow lamps may still report an earlier colour after a new one was chosen, in milliseconds. */
const LATE_REPORTS_MS = 2000;

const Wheel = ({ light: [color, choose] }: { light: Light }) => (
  <ColorPicker
    radius={120}
    initialColor={rgbToHex(color)}
    revertDelay={LATE_REPORTS_MS}
    onRelease={(text) => choose(hexToRgb(text) ?? DefaultRGBColor)}
  />
);

const Tile = ({ light: [shown, choose], color }: { light: Light } & NamedColorProps) => (
  <ColorTile
    isDeviceDetails
    color={color}
    isActive={rgbToHex(shown ?? DefaultRGBColor) === color.color.toLowerCase()}
    onPress={() => choose(hexToRgb(color.color) ?? DefaultRGBColor)}
  />
);
