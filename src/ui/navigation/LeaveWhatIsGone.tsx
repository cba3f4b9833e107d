import type { NavigationState, PartialState } from '@react-navigation/native';
import { useEffect } from 'react';
import { isRecord } from '#/core/isRecord';
import { navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, SettingRoute } from '#/core/navigation/routes';
import { numberedId, useGone } from '#/devices/useGone';
import { withdrawQuestion } from '../confirm';
import { hideSheet } from '../sheets/sheets';

/*
 * No screen stands on what has been removed, here or on another phone:
 *
 * - A screen is about the records that its parameters hold, or name by their ids.
 * - When one of them is gone, the screen closes, and with it whatever lies above. In the home's own tab
 *   that leads back to the first screen.
 * - A question or sheet over the screen goes unanswered.
 */

/** Begun for its own sake: these stay, with what lies above them, whatever they were opened from. */
const standAlone: ReadonlySet<string> = new Set([
  ModalRoute.ADD_EFFECT,
  ModalRoute.EDIT_EFFECT,
  ModalRoute.ADD_AIR_PUVRA_SCENE,
  ModalRoute.EDIT_AIR_PUVRA_SCENE,
  ModalRoute.ADD_AUTOMATION,
  ModalRoute.EDIT_AUTOMATION,
  ModalRoute.ONBOARDING,
  SettingRoute.ALEXA,
]);

/** A screen that closes by itself, once its devices have heard, says so among its parameters. */
export const closing = { isClosing: true };

type IsGone = (id: string) => boolean;
type State = NavigationState | PartialState<NavigationState>;
type OpenScreen = State['routes'][number];

function isAboutGone({ name, params = {} }: OpenScreen, isGone: IsGone): boolean {
  if (standAlone.has(name) || (params as Partial<typeof closing>).isClosing) return false;
  return Object.entries(params).some(([key, value]) => {
    if (typeof value === 'number') return isGone(numberedId(key, value));
    const id = isRecord(value) ? (value.localDeviceId ?? value.id) : value;
    return typeof id === 'string' && isGone(id);
  });
}

/** The same state when nothing has to close. */
function withoutGone<S extends State>(state: S, isGone: IsGone, isInside = false): S {
  const isStack = state.type === 'stack';
  const kept: OpenScreen[] = [];
  let isLeaving = false;
  for (const route of state.routes) {
    if (standAlone.has(route.name)) isLeaving = false;
    isLeaving ||= isStack && isAboutGone(route, isGone);
    if (isLeaving) continue;
    const inner = route.state && withoutGone(route.state, isGone, true);
    kept.push(inner === route.state ? route : ({ ...route, state: inner } as OpenScreen));
    isLeaving = isStack && inner !== route.state;
  }
  if (kept.every((route, place) => route === state.routes[place]) && kept.length === state.routes.length)
    return state;
  const routes = isStack && isInside ? kept.slice(0, 1) : kept;
  return { ...state, routes, index: isStack ? routes.length - 1 : state.index };
}

export function LeaveWhatIsGone() {
  const isGone = useGone();
  useEffect(() => {
    const leave = () => {
      const state = navigationRef.isReady() && navigationRef.getRootState();
      if (!state) return;
      const left = withoutGone(state, isGone);
      if (left === state) return;
      const front = navigationRef.getCurrentRoute()?.key;
      navigationRef.reset(left);
      if (navigationRef.getCurrentRoute()?.key === front) return;
      withdrawQuestion();
      hideSheet();
    };
    leave();
    return navigationRef.addListener('state', leave);
  }, [isGone]);
  return null;
}
