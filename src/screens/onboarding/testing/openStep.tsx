import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { OnboardingContext } from '#/onboarding/onboardingContext';
import type { OnboardingEvents } from '#/onboarding/onboardingEvents';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import { ListScreen } from '../../ListScreen';
import { stepViews } from '../stepViews';

export interface Situation {
  /** The product that is being set up, by default a colour lamp. It has the id "new". */
  productId?: string;
  /** What the setup has found out so far. */
  context?: Partial<OnboardingContext>;
  /** By default, the new device is the only one. */
  home?: TestControls;
  themeId?: string;
}

/** Opens a step of the setup on top of the tabs. Returns the home, and the events that the step sends to the setup. */
export async function openStep(step: OnboardingSteps, situation: Situation = {}) {
  const { productId = ProductIds.E27_RGB, context, home = openTestControls(), themeId } = situation;
  home.addDevice('new', {}, { productId });
  const device = { unit_id: 'new', product_id: productId };
  const events: OnboardingEvents[] = [];
  const send = (event: OnboardingEvents) => events.push(event);
  const View = stepViews[step]!;
  const view = <View step={step} context={{ ...context, device } as OnboardingContext} send={send} />;
  const screens = { [Route.TAB]: null, [ModalRoute.ONBOARDING]: view, [ModalRoute.LIST]: <ListScreen /> };
  await showScreens(home, screens, { themeId });
  navigate(ModalRoute.ONBOARDING);
  return { home, events };
}
