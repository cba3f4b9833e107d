import { memo } from 'react';
import { Image } from 'react-native';
import { getAppPicture } from '#/icons/appPictures';

/** A picture of all hues, one for each degree, which get paler towards the centre. */
export const ColorWheel = memo(function ColorWheel({ radius }: { radius: number }) {
  return (
    <Image
      source={getAppPicture('color_wheel')}
      style={{ width: 2 * radius, height: 2 * radius, borderRadius: radius }}
    />
  );
});
