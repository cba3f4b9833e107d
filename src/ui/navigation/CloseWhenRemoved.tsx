import type { NavigationState, PartialState } from '@react-navigation/native';
import { useEffect } from 'react';
import { isRecord } from '#/core/isRecord';
import { navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, SettingRoute } from '#/core/navigation/routes';
import { numberedId, useIsRemoved } from '#/devices/useIsRemoved';
import { dismissQuestion } from '../confirm';
import { hideSheet } from '../sheets/sheets';

/*
 * Closes screens whose records have been removed, on this phone or another one:
 *
 * - A screen belongs to the records that its parameters contain, or refer to by id.
 * - If one of them is removed, the screen closes, together with all screens above it. Inside a tab, that leads back to
 *   the tab's first screen.
 * - An open question or sheet is closed without an answer.
 */

/** Screens that stay open even if the screen that they were opened from closes. */
const independentScreens: ReadonlySet<string> = new Set([
  ModalRoute.ADD_EFFECT,
  ModalRoute.EDIT_EFFECT,
  ModalRoute.ADD_AIR_PUVRA_SCENE,
  ModalRoute.EDIT_AIR_PUVRA_SCENE,
  ModalRoute.ADD_AUTOMATION,
  ModalRoute.EDIT_AUTOMATION,
  ModalRoute.ONBOARDING,
  SettingRoute.ALEXA,
]);

/**
 * Route parameters that keep a screen open even if its record is removed. For screens that give devices time to receive
 * a change, and then close automatically.
 */
export const stayOpenParams = { staysOpen: true };

type IsRemoved = (id: string) => boolean;
type State = NavigationState | PartialState<NavigationState>;
type OpenScreen = State['routes'][number];

function showsRemovedRecord({ name, params = {} }: OpenScreen, isRemoved: IsRemoved): boolean {
  if (independentScreens.has(name) || (params as Partial<typeof stayOpenParams>).staysOpen) return false;
  return Object.entries(params).some(([key, value]) => {
    if (typeof value === 'number') return isRemoved(numberedId(key, value));
    const id = isRecord(value) ? (value.localDeviceId ?? value.id) : value;
    return typeof id === 'string' && isRemoved(id);
  });
}

/** Returns the state without the screens that have to close, or the same object if there are none. */
function withoutRemoved<S extends State>(state: S, isRemoved: IsRemoved, isNested = false): S {
  const isStack = state.type === 'stack';
  const kept: OpenScreen[] = [];
  let isClosing = false;
  for (const route of state.routes) {
    if (independentScreens.has(route.name)) isClosing = false;
    isClosing ||= isStack && showsRemovedRecord(route, isRemoved);
    if (isClosing) continue;
    const inner = route.state && withoutRemoved(route.state, isRemoved, true);
    kept.push(inner === route.state ? route : ({ ...route, state: inner } as OpenScreen));
    isClosing = isStack && inner !== route.state;
  }
  if (kept.every((route, place) => route === state.routes[place]) && kept.length === state.routes.length)
    return state;
  const routes = isStack && isNested ? kept.slice(0, 1) : kept;
  return { ...state, routes, index: isStack ? routes.length - 1 : state.index };
}

export function CloseWhenRemoved() {
  const isRemoved = useIsRemoved();
  useEffect(() => {
    const closeRemoved = () => {
      const state = navigationRef.isReady() && navigationRef.getRootState();
      if (!state) return;
      const remaining = withoutRemoved(state, isRemoved);
      if (remaining === state) return;
      const visibleScreen = navigationRef.getCurrentRoute()?.key;
      navigationRef.reset(remaining);
      if (navigationRef.getCurrentRoute()?.key === visibleScreen) return;
      dismissQuestion();
      hideSheet();
    };
    closeRemoved();
    return navigationRef.addListener('state', closeRemoved);
  }, [isRemoved]);
  return null;
}
