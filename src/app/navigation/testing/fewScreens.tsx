import { useRoute } from '@react-navigation/native';
import { Text } from 'react-native';
import { ModalRoute, Route, SettingRoute } from '#/core/navigation/routes';
import { type LazyScreen, readyScreen } from '#/ui/navigation/lazyScreen';

/*
 * A few simple screens. Tests of the navigation use them in place of the real ones: `vi.mock('./screens', …)`.
 */

/** Shows its name and parameters. */
function ScreenWithParams() {
  const { name, params } = useRoute();
  return <Text>{`${name} ${JSON.stringify(params)}`}</Text>;
}

export const tabScreens = {
  [Route.DEVICES_GROUPS_ROOMS]: readyScreen(() => <Text>First tab</Text>),
  [Route.SETTING]: readyScreen(() => <Text>Settings tab</Text>),
};
/** Tests can add screens of their own before they start the navigation. */
export const modalScreens: Record<string, LazyScreen> = {
  [ModalRoute.ERROR]: readyScreen(ScreenWithParams),
};
export const settingsScreens = { [SettingRoute.ALEXA]: readyScreen(ScreenWithParams) };
export const filterScreens = {};
