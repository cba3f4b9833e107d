import { Image } from 'react-native';
import { getAppPicture } from '#/icons/appPictures';

const size = { width: 24, height: 24 };

export const CheckMark = ({ color }: { color: string }) => (
  <Image source={getAppPicture('util_check')} style={size} tintColor={color} />
);
