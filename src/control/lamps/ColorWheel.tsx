import { memo } from 'react';
import { Image } from 'react-native';
import { getAppPicture } from '#/icons/appPictures';

/** A pure colour for each degree, paler towards the middle. */
export const ColorWheel = memo(function ColorWheel({ radius }: { radius: number }) {
  return (
    <Image
      source={getAppPicture('color_wheel')}
      style={{ width: 2 * radius, height: 2 * radius, borderRadius: radius }}
    />
  );
});
