import { Platform } from 'react-native';

/** The maker of the phone, as it calls itself; "" where there is none to ask. */
export const getPhoneBrand = (): string => ('Brand' in Platform.constants ? Platform.constants.Brand : '');
