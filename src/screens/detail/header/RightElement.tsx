/*
 * Fills the right half of a device's header. The product family selects one of four variants:
 * three show a picture of the product, and the one for LED shields has the power button instead.
 * The purifier's variant also holds whether the sheet for choosing a case is open. The chosen case
 * itself isn't kept here but arrives with the device record.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Image, type ImageStyle, View } from 'react-native';
import { ConnectionStatus } from '#/communication/connections/connection';
import { StatusControl } from '#/control/status/StatusControl';
import { returnDevice } from '#/core/appConfig/returnDevice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getIdentTypeByProductId, IdentVariants } from '#/devices/products/productFamily';
import { getAppPicture } from '#/icons/appPictures';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { CaseSkinModal } from './CaseSkinModal';
import type { HeaderElementProps } from './headerElement';

/** Shows a picture of the device, or its power button. */
export function RightElement(props: HeaderElementProps) {
  switch (getIdentTypeByProductId(props.deviceConfig.productId)) {
    case IdentVariants.zr2:
      return <RightElementVacuumCleaner {...props} />;
    case IdentVariants.ledshield:
      return <RightElementLedShield {...props} />;
    case IdentVariants.airpurifier:
      return <RightElementAirCleaner {...props} />;
    default:
      return <RightElementLight {...props} />;
  }
}

/**
 * The height follows from the width and the ratio: a bulb is 55 wide and 55 / 0.53, so about 104,
 * high. The strip's maximum width lets it shrink in a narrow column. With satisfies, the entries
 * are checked as image styles but keep their exact keys, so a picture's size has to be one of
 * these five names.
 */
const sizes = {
  bulb: { width: 55, aspectRatio: 0.53 },
  strip: { width: 150, maxWidth: '100%', aspectRatio: 1.6 },
  vacuum: { width: 95, aspectRatio: 1 },
  purifier: { width: 70, aspectRatio: 0.66 },
  purifierLight: { width: 70, aspectRatio: 0.8 },
} satisfies Record<string, ImageStyle>;

interface ProductPictureProps extends HeaderElementProps {
  size: keyof typeof sizes;
  /** Appended to the picture's name, such as "_light" for the purifier's light. */
  ending?: string;
}

function ProductPicture({ device, connectionStatus, size, ending = '' }: ProductPictureProps) {
  // Fades the picture in all states but "connected", including a status that isn't known yet.
  const opacity = connectionStatus === ConnectionStatus.connected ? 1 : 0.2;
  // The ending is joined to the product's uri without a separator, so it has to bring its own
  // underscore. A uri of "purifier" and the skin "leaf" would give "purifier_leaf". A new skin
  // therefore needs a picture under the combined name.
  const { uri } = returnDevice(device.productId);
  return (
    <Image source={getAppPicture(uri + ending)} resizeMode="contain" style={[sizes[size], { opacity }]} />
  );
}

function RightElementLight(props: HeaderElementProps) {
  const [styles] = useTheme(sheet);
  // Strips are wider than they are high, with a ratio of 1.6, while bulbs are upright. Families
  // without a variant of their own also get the size of a bulb.
  const isStrip = getIdentTypeByProductId(props.device.productId) === IdentVariants['tr-vqmx5'];
  return (
    <View style={styles.place}>
      <ProductPicture {...props} size={isStrip ? 'strip' : 'bulb'} />
    </View>
  );
}

function RightElementVacuumCleaner(props: HeaderElementProps) {
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.place}>
      <ProductPicture {...props} size="vacuum" />
    </View>
  );
}

/**
 * Counterpart of the left half for LED shields, which has just the label and the room. The control
 * is aligned to the lower right corner.
 */
function RightElementLedShield({ device, connectionStatus }: HeaderElementProps) {
  const [styles] = useTheme(sheet);
  const { localDeviceId, productId } = device;
  return (
    <View style={styles.power}>
      <StatusControl {...{ localDeviceId, productId, connectionStatus }} />
    </View>
  );
}

/**
 * Shows the purifier with its printed case. Pressing the picture lets the user choose another case. The purifier's
 * light has a separate picture, which can't be pressed.
 */
function RightElementAirCleaner(props: HeaderElementProps) {
  const { device, deviceType } = props;
  const [styles] = useTheme(sheet);
  const { t } = useTranslation();
  // Stands before the early return for the light, because React needs the same hooks on each
  // render, even if the device type changes.
  const [isChoosing, setIsChoosing] = useState(false);
  if (deviceType !== DeviceTypes.PQ3) {
    return (
      <View style={[styles.place, styles.narrow]}>
        <ProductPicture {...props} size="purifierLight" ending="_light" />
      </View>
    );
  }
  // For the skin "wave", the ending is "_wave". If the skin is undefined, so is the ending, and
  // ProductPicture uses its default. The sheet stays mounted while it is closed, so its own effect
  // sees showPicker change and can cancel a pending timer.
  return (
    <View style={[styles.place, styles.narrow]}>
      <Touchable accessibilityLabel={t('device:case_skin:title')} onPress={() => setIsChoosing(true)}>
        <ProductPicture {...props} size="purifier" ending={device.skin && `_${device.skin}`} />
      </Touchable>
      <CaseSkinModal device={device} showPicker={isChoosing} handleClose={() => setIsChoosing(false)} />
    </View>
  );
}

/**
 * The narrow style follows place in the arrays, so its flex of 0.4 replaces the 1. At a font scale
 * of 1, the left half then gets 1 of 1.4 parts, about 71% of the row, which leaves more room for
 * the purifier's readings.
 */
const sheet = createThemedStyles(({ size }) => ({
  place: { flex: 1, alignItems: 'center', justifyContent: 'flex-end', paddingRight: size.m },
  narrow: { flex: 0.4 },
  power: { flex: 1, alignItems: 'flex-end', justifyContent: 'flex-end', paddingBottom: 10 },
}));
