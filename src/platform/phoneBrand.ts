import { Platform } from 'react-native';

/** The phone's brand, or "" if it is unknown. */
export const getPhoneBrand = (): string => ('Brand' in Platform.constants ? Platform.constants.Brand : '');
