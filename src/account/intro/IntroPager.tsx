import { createMaterialTopTabNavigator } from '@react-navigation/material-top-tabs';
import { useState } from 'react';
import { useSelector } from 'react-redux';
import { getFinished } from '#/core/account/introSlice';
import { IntroRoute } from '#/core/navigation/routes';
import { prefersReducedMotion } from '#/platform/prefersReducedMotion';
import { handlesSidewaysDrags } from '#/ui/gestures';
import { IntroFooter } from './IntroFooter';
import { IntroPage, type IntroPageName, introPages } from './IntroPage';

const Pager = createMaterialTopTabNavigator();

/** Returning users start on the last page, which leads to the login. */
export function IntroPager() {
  const [isFinished] = useState(useSelector(getFinished));
  return (
    <Pager.Navigator
      initialRouteName={isFinished ? IntroRoute.ENJOY : IntroRoute.HOME}
      tabBarPosition="bottom"
      tabBar={(bar) => <IntroFooter {...bar} />}
      backBehavior="order"
      // Keeps the keyboard open if the user is already typing on the next screen while the last page is still sliding.
      keyboardDismissMode="none"
      pagerStyle={handlesSidewaysDrags}
      screenOptions={{
        animationEnabled: !prefersReducedMotion(),
        sceneStyle: { backgroundColor: 'transparent' },
      }}
    >
      {(Object.keys(introPages) as IntroPageName[]).map((name) => (
        <Pager.Screen key={name} name={name}>
          {() => <IntroPage name={name} />}
        </Pager.Screen>
      ))}
    </Pager.Navigator>
  );
}
