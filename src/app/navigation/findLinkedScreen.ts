import { getStateFromPath } from '@react-navigation/native';
import { ModalRoute, SettingRoute } from '#/core/navigation/routes';
import { modalScreens, settingsScreens } from './screens';

/** The screens that deep links may open, with their paths. A link can have any scheme. */
const linking = {
  screens: {
    [SettingRoute.ALEXA]: 'link/alexa',
    [ModalRoute.ERROR]: 'modal_error/:error/:localDeviceId',
  },
};

/** Returns null if the link doesn't lead to a screen. */
export function findLinkedScreen(link: string): { name: string; params?: object } | null {
  const route = getStateFromPath(link, linking)?.routes[0];
  const isThere = route && (route.name in modalScreens || route.name in settingsScreens);
  return isThere ? { name: route.name, params: route.params } : null;
}
