import { createMaterialTopTabNavigator } from '@react-navigation/material-top-tabs';
import { useState } from 'react';
import { useSelector } from 'react-redux';
import { getFinished } from '#/core/account/introSlice';
import { IntroRoute } from '#/core/navigation/routes';
import { wantsLessMotion } from '#/platform/lessMotion';
import { handlesSidewaysDrags } from '#/ui/gestures';
import { IntroFooter } from './IntroFooter';
import { IntroPage, type IntroPageName, introPages } from './IntroPage';

const Pager = createMaterialTopTabNavigator();

/** What the app is for, page by page. Who has seen it starts at its end, where the ways in are. */
export function IntroPager() {
  const [isFinished] = useState(useSelector(getFinished));
  return (
    <Pager.Navigator
      initialRouteName={isFinished ? IntroRoute.ENJOY : IntroRoute.HOME}
      tabBarPosition="bottom"
      tabBar={(bar) => <IntroFooter {...bar} />}
      backBehavior="order"
      // The last page may still be sliding while the user types on the screen above it.
      keyboardDismissMode="none"
      pagerStyle={handlesSidewaysDrags}
      screenOptions={{ animationEnabled: !wantsLessMotion(), sceneStyle: { backgroundColor: 'transparent' } }}
    >
      {(Object.keys(introPages) as IntroPageName[]).map((name) => (
        <Pager.Screen key={name} name={name}>
          {() => <IntroPage name={name} />}
        </Pager.Screen>
      ))}
    </Pager.Navigator>
  );
}
