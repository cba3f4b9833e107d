import { useRoute } from '@react-navigation/native';
import { type ComponentType, useEffect, useState } from 'react';
import { Text } from 'react-native';
import { ModalRoute, Route, SettingRoute } from '#/core/navigation/routes';

/*
 * A few simple screens. Tests of the navigation use them in place of the real ones: `vi.mock('./screens', …)`.
 */

const screen = (component: ComponentType) => ({ component, load: async () => component });

/** Shows the name of the screen and its parameters. */
function ShowParams() {
  const { name, params } = useRoute();
  return <Text>{`${name} ${JSON.stringify(params)}`}</Text>;
}

/** Is empty for as long as a slow phone needs to render a large screen. */
function LateHeading() {
  const [isRendered, setIsRendered] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setIsRendered, 1000, true);
    return () => clearTimeout(timer);
  }, []);
  return isRendered && <Text role="heading">Late heading</Text>;
}

export const tabScreens = {
  [Route.DEVICES_GROUPS_ROOMS]: screen(() => <Text>First tab</Text>),
  [Route.SETTING]: screen(() => <Text>Settings tab</Text>),
};
export const modalScreens = {
  [ModalRoute.ERROR]: screen(ShowParams),
  [ModalRoute.ONBOARDING]: screen(LateHeading),
};
export const settingsScreens = { [SettingRoute.ALEXA]: screen(ShowParams) };
export const filterScreens = {};
