import { getStateFromPath } from '@react-navigation/native';
import { ModalRoute, SettingRoute } from '#/core/navigation/routes';
import { modalScreens, settingsScreens } from './screens';

/** The places that links from outside may lead to, whatever they begin with. */
const linking = {
  screens: {
    [SettingRoute.ALEXA]: 'link/alexa',
    [ModalRoute.ERROR]: 'modal_error/:error/:localDeviceId',
  },
};

/** The screen that a link means, with the parameters that it brings; nothing for any other address. */
export function findLinkedScreen(link: string): { name: string; params?: object } | null {
  const route = getStateFromPath(link, linking)?.routes[0];
  const isThere = route && (route.name in modalScreens || route.name in settingsScreens);
  return isThere ? { name: route.name, params: route.params } : null;
}
